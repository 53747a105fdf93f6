/*
 * Loads a stored rule or prepares a new one, shows it in the form and carries out the save. The
 * user's edits are first laid over the rule as it was loaded, which gives the draft that the
 * confirmations are about. They are then laid over a freshly loaded copy, so that fields changed
 * elsewhere but not touched here survive. Once the rule is saved, verification mails may go out,
 * the editor finishes and the rule can be run on stored mail.
 */
import { GlobalErrCode, ok } from 'corvane-err-utils';
import type { UserMessageRuleDraft } from 'corvane-request-routes';
import type { ParseKeys } from 'i18next';
import { use, useMemo, useState } from 'react';
import {
  type FormOptions,
  failed,
  succeeded,
  UnsavedEditsContext,
  useAsyncResult,
  useCoreSDK,
  useLateOpening,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsLoadError, SettingsLoading, useSettingsFeedback } from '../../frame/index.ts';
import { useConfirmDeletingAllMail } from '../confirmations.ts';
import { useReportVerificationMail } from '../ruleRequestHooks.tsx';
import {
  convertFormValuesToUserMessageRule,
  createUserMessageRuleFormValues,
  type UserMessageRuleFormValues,
} from './formValues.ts';
import {
  getForwardConfirmationRequest,
  useAutoForwardSaveConfirmation,
} from './forwardConfirmation.tsx';
import { type EditedRule, loadRuleForEditing } from './loadRuleForEditing.ts';
import {
  type FooterStyle,
  type RuleEditorValues,
  UserMessageRuleEditorForm,
} from './UserMessageRuleEditorForm.tsx';

export interface UserMessageRuleEditorContentProps {
  /** The rule to load; without it, the form starts from `initialValues`. */
  ruleId?: string;
  /**
   * Read once, on the first render, and not used when `ruleId` is set.
   */
  initialValues?: UserMessageRuleFormValues;
  runRuleOnHistoricalMail: (ruleId: string) => void;
  onFinish: () => void;
}

/**
 * Errors listed here get their own message and no reload button; others keep their message and can
 * be retried.
 */
const loadProblemKeys: Partial<Record<string, ParseKeys>> = {
  [GlobalErrCode.USER_MESSAGE_RULE_NOT_FOUND]: 'setting.rules.error.notFound',
  [GlobalErrCode.USER_MESSAGE_RULE_CONDITION_GROUP_MISSING]: 'setting.rules.error.unsupported',
  [GlobalErrCode.USER_MESSAGE_RULE_CONDITION_UNSUPPORTED]: 'setting.rules.error.unsupported',
};

/** They are saved together. */
const matchFields = ['conditionMode', 'conditions'];

const deletesAllMail = ({ matchExpression, actions }: UserMessageRuleDraft) =>
  matchExpression.conjunction === 'ALWAYS' && actions.permanentDelete;

export function UserMessageRuleEditorContent({
  ruleId,
  initialValues,
  runRuleOnHistoricalMail,
  onFinish,
  footerStyle,
}: UserMessageRuleEditorContentProps & { footerStyle: FooterStyle }) {
  const { t } = useTranslation();
  const sdk = useCoreSDK();
  const { report } = useSettingsFeedback();
  const { clear: clearEdits, confirmLeave } = use(UnsavedEditsContext);
  const confirmForwarding = useAutoForwardSaveConfirmation();
  const confirmDeletingAllMail = useConfirmDeletingAllMail();
  const reportVerificationMail = useReportVerificationMail();
  const startOpening = useLateOpening({ staysInPage: true });
  // The initializer runs once, so a new render doesn't replace the starting values. Wrapping them
  // in `ok` lets new and loaded rules take the same path below.
  const [newRule] = useState(() =>
    ok<EditedRule>({ values: initialValues ?? createUserMessageRuleFormValues() }),
  );
  const { result, reload } = useAsyncResult(
    useMemo(() => (ruleId ? () => loadRuleForEditing(sdk, ruleId) : undefined), [sdk, ruleId]),
  );
  const loaded = ruleId ? result : newRule;

  // No result yet shows the loading rows, and an error shows its message. Past this block the rule
  // is there.
  if (!loaded?.isOk()) {
    const error = loaded?.isErr() ? loaded.value : undefined;
    const problemKey = error && loadProblemKeys[error.code];
    return (
      <div style={{ padding: footerStyle === 'modal' ? '4px 24px 20px' : 0 }}>
        {error ? (
          <SettingsLoadError
            error={problemKey ? { ...error, message: t(problemKey) } : error}
            reload={problemKey ? undefined : reload}
          />
        ) : (
          <SettingsLoading rows={7} />
        )}
      </div>
    );
  }

  const { stored, values: loadedValues } = loaded.value;

  const save: FormOptions<RuleEditorValues>['save'] = async (_, form) => {
    const { settingsSDK } = sdk;
    const { runsOnStoredMail } = form.values;
    // `every` is true for an empty list, so a stored rule saved without edits counts as unchanged
    // too. A new rule has no `stored` and is written in any case.
    const isUnchanged = stored && form.touched.every((name) => name === 'runsOnStoredMail');
    // One without the other could match every mail, or none.
    const isMatchEdited = form.touched.some((name) => matchFields.includes(name));
    // If the user touched just the mode while the conditions were changed elsewhere, both still
    // come from this form, as a pair the user has seen.
    const toDraft = ({ values, stored }: EditedRule) => {
      const edited = form.applyEdits({ ...values, runsOnStoredMail });
      const { conditionMode, conditions } = isMatchEdited ? form.values : edited;
      return convertFormValuesToUserMessageRule({ ...edited, conditionMode, conditions }, stored);
    };
    const draft = toDraft(loaded.value);
    // Both questions come before anything is written, so cancelling either leaves the stored rule
    // as it was. An unchanged rule isn't asked about again.
    if (!isUnchanged && deletesAllMail(draft) && !(await confirmDeletingAllMail())) return failed;
    const request = getForwardConfirmationRequest(draft.actions, stored?.actions);
    const confirmation = await confirmForwarding(request);
    if (confirmation.kind === 'cancelled') return failed;

    const openWhenAwaited = startOpening();
    // Saving replaces the whole rule, and another computer may have changed some of it.
    const latest = ruleId && !isUnchanged ? await loadRuleForEditing(sdk, ruleId) : loaded;
    if (latest.isErr()) {
      report(latest, loadProblemKeys[latest.value.code]);
      return failed;
    }
    // Say the user picks 'ALWAYS' here while 'permanentDelete' was added elsewhere. The draft has
    // no delete but the merged rule has both, so the draft is written. If the draft itself deletes
    // all mail, the user has already agreed to it.
    const merged = toDraft(latest.value);
    // What two computers have changed could together delete all mail, which nobody has confirmed.
    const rule = deletesAllMail(merged) ? draft : merged;
    // With nothing to write, the stored rule stands in for the save result, so the steps below
    // still get an id.
    const saved = isUnchanged
      ? ok(stored)
      : await settingsSDK.saveUserMessageRule(rule, form.creation);
    report(saved);
    if (saved.isErr()) return failed;
    // Reached only after a successful save; a failed one returns earlier and keeps the edits.
    clearEdits();
    const { id } = saved.value;
    // The mails go out one after another, and each result is reported on its own. A failure here
    // doesn't undo the save or stop the loop.
    for (const email of confirmation.resendVerification ? request.targets : []) {
      reportVerificationMail(await settingsSDK.sendUserMessageRuleForwardVerifyMail(id, email));
    }
    onFinish();
    const name = `${t('setting.rules.run')}: ${draft.displayName}`;
    if (runsOnStoredMail) openWhenAwaited({ name, id, open: () => runRuleOnHistoricalMail(id) });
    return succeeded;
  };

  return (
    <UserMessageRuleEditorForm
      ruleId={ruleId}
      initialValues={loadedValues}
      hasFurtherGroups={(stored?.matchExpression.groups?.length ?? 0) > 1}
      footerStyle={footerStyle}
      onSave={save}
      onCancel={() => confirmLeave(onFinish)}
    />
  );
}
