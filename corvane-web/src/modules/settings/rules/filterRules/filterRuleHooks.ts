/*
 * Gives the rule list its data and its remove and switch requests. Both action hooks return a
 * title and an async `action`, which sends the request, passes the result to the shared reporting
 * with its own failure text and returns what that reports.
 */
import { useCallback } from 'react';
import { useCoreSDK, useModel, useReportOutcome } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** Undefined until the account's model has been read. */
export function useMailFilterRuleList() {
  const { settingsSDK } = useCoreSDK();
  // `useCallback` keeps the getter identical between renders until the SDK object changes, so
  // `useModel` isn't handed a new function each time.
  return useModel(useCallback(() => settingsSDK.getMailFilterRuleListRM(), [settingsSDK])).value;
}

export function useRemoveMailFilterRules() {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const report = useReportOutcome();
  return {
    title: t('misctext.delete'),
    async action({ ids }: { ids: readonly string[] }) {
      const result = await settingsSDK.removeMailFilterRules(ids);
      return report(result, { failureKey: 'setting.mailSetting.mailFilterRule.removeRulesFailed' });
    },
  };
}

export function useUpdateRuleEnableStatus() {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const report = useReportOutcome();
  return {
    title: t('setting.mailSetting.mailFilterRule.updateRuleSwitch'),
    async action(change: { id: string; enabled: boolean }) {
      const result = await settingsSDK.updateMailFilterRuleEnableStatus(change);
      return report(result, { failureKey: 'misctext.sendRequestFailed' });
    },
  };
}
