import { useComponentToImperativeAPI } from 'corvane-component';
import { type EitherResult, GlobalErrCode } from 'corvane-err-utils';
import { useState } from 'react';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsDescription, SettingsFormDialog, useSettingsFeedback } from '../frame/index.ts';
import { MailRuleSourceFoldersInput } from './inputs/actionInputs.tsx';

/** Reports how a request to a forward target to confirm has gone. */
export function useReportVerificationMail() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { checkSent } = useSettingsFeedback();
  return (result: EitherResult<unknown>) => {
    if (!checkSent(result, 'setting.mailSetting.mailFilterRule.autoForward.sendApplyFailure'))
      return;
    void message.success(t('setting.mailSettings.autoForwarding.verificationPrompt'));
  };
}

/** Runs rules of either generation on stored mail; resolves to whether that succeeded. */
export function useExecuteRules() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  const { settingsSDK } = useCoreSDK();
  return async (ruleIds: readonly string[], folderIds: readonly string[]) => {
    const result = await settingsSDK.executeMailFilterRules({ ruleIds, folderIds });
    if (result.isErr()) {
      showError(
        { ...result.value, code: GlobalErrCode.SETTINGS_RUN_MAIL_FILTER_RULES_MANUALLY_FAILED },
        'setting.mailSetting.mailFilterRule.prompt.runRulesFailed',
      );
      return false;
    }
    void message.success(t('setting.mailSetting.mailFilterRule.prompt.runRules.success'));
    return true;
  };
}

const noFolders = (): string[] => [];

function RunFoldersDialog({ onFinish }: { onFinish: (folderIds: string[]) => void }) {
  const { t } = useTranslation();
  const [folderIds, setFolderIds] = useState<string[]>([]);
  return (
    <SettingsFormDialog
      size="M"
      title={t('setting.rules.run')}
      okText={t('setting.rules.run.ok')}
      okDisabled={folderIds.length === 0}
      onSubmit={() => onFinish(folderIds)}
      onCancel={() => onFinish(noFolders())}
    >
      <SettingsDescription>{t('setting.rules.run.description')}</SettingsDescription>
      <MailRuleSourceFoldersInput value={folderIds} onChange={setFolderIds} />
    </SettingsFormDialog>
  );
}

/** Lets the user choose folders, and runs rules on their mail. */
export function useRunRulesOnFolders() {
  const execute = useExecuteRules();
  const { show, ctxHolder } = useComponentToImperativeAPI(RunFoldersDialog, noFolders);
  async function run(ruleIds: readonly string[]) {
    const folderIds = await show({});
    return folderIds.length > 0 && execute(ruleIds, folderIds);
  }
  return { run, ctxHolder };
}
