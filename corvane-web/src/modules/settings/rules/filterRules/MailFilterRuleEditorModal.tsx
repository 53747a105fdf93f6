/*
 * Creates a filter rule or edits a stored one in a dialog. The hook converts whatever rule it is
 * given to form values, the editor fills in what they lack, and the presence of an id decides
 * between editing and creating. Saving validates the values, asks before a rule that would delete
 * all mail, merges the edits of a stored rule into its latest state and sends the result. A new
 * rule can then be run over chosen folders, which has to wait for the id that saving returns.
 */
import { CorVaneCheckbox, useComponentToImperativeAPI } from 'corvane-component';
import type { MailFilterRule } from 'corvane-core-sdk';
import { useState } from 'react';
import { failed, succeeded, useCoreSDK, useForm, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsBlockTitleV2,
  SettingsFormDialog,
  SettingsHint,
  useSettingsFeedback,
} from '../../frame/index.ts';
import { useConfirmDeletingAllMail } from '../confirmations.ts';
import { MailRuleSourceFoldersInput } from '../inputs/actionInputs.tsx';
import { Stack } from '../inputs/layout.ts';
import { RuleNameInput } from '../inputs/RuleNameInput.tsx';
import { TypingContext } from '../inputs/typingContext.ts';
import { PendingFieldsContext, useSubmitWhenCompleted } from '../inputs/useSubmitWhenCompleted.ts';
import { useExecuteRules, useReportVerificationMail } from '../ruleRequestHooks.tsx';
import { getRuleBackupId } from '../ruleValues.ts';
import { ActionsEditor } from './ActionsEditor.tsx';
import { ConditionsEditor } from './ConditionsEditor.tsx';
import {
  completeFormValues,
  convertMailFilterRuleToFormValues,
  type MailFilterRuleFormValues,
} from './formValues.ts';
import { problemKeys } from './problemKeys.ts';
import { formValuesToValidMailFilterRule, keepVerifiedTargets } from './toValidRule.ts';

type ApplyPart = { enabled: boolean; folderIds: string[] };

/**
 * Shared as the default value and as the form's starting value, so it must not be mutated; the
 * handlers below build new objects.
 */
const noApplyPart: ApplyPart = { enabled: false, folderIds: [] };

/**
 * Clearing the check box replaces `enabled` alone, so the chosen folders come back when it is
 * ticked again. Saving ignores them while the box is clear.
 */
function ApplyNewRuleToFoldersEditor({
  value = noApplyPart,
  onChange,
}: {
  value?: ApplyPart;
  onChange?: (value: ApplyPart) => void;
}) {
  const { t } = useTranslation();
  return (
    <>
      <SettingsBlockTitleV2>{t('misctext.others')}</SettingsBlockTitleV2>
      <Stack>
        <CorVaneCheckbox
          checked={value.enabled}
          onChange={({ target }) => onChange?.({ ...value, enabled: target.checked })}
        >
          {t('setting.mailSetting.mailFilterRule.runNewRule')}
        </CorVaneCheckbox>
        {value.enabled && (
          <MailRuleSourceFoldersInput
            value={value.folderIds}
            onChange={(folderIds) => onChange?.({ enabled: true, folderIds })}
          />
        )}
      </Stack>
    </>
  );
}

interface EditorProps {
  defaultMailFilterRule: MailFilterRuleFormValues & { id?: string };
  /** Called once the rule is saved. */
  onSubmit: () => void;
  onCancel: () => void;
}

/**
 * Missing conditions and conditions that are all undefined both mean that every mail matches. The
 * test is against undefined because a `withAttachments` of false still narrows the rule.
 */
const deletesAllMail = ({ conditions, actions }: MailFilterRule) =>
  actions.deletePermanently && !Object.values(conditions ?? {}).some((test) => test !== undefined);

/**
 * Works on form values, where a part that is switched off still exists, so `enabled` is what
 * counts. It chooses the hint above the conditions and plays no part in saving.
 */
const hasEnabled = (conditions: MailFilterRuleFormValues['conditions']) =>
  Object.values(conditions ?? {}).some(({ enabled }) => enabled);

export function MailFilterRuleEditorModal({
  defaultMailFilterRule,
  onSubmit,
  onCancel,
}: EditorProps) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { report } = useSettingsFeedback();
  const { settingsSDK } = useCoreSDK();
  const executeRules = useExecuteRules();
  const confirmDeletingAllMail = useConfirmDeletingAllMail();
  const reportVerificationMail = useReportVerificationMail();
  const { id } = defaultMailFilterRule;
  // Computed once per mounted dialog, so the form keeps the same starting values through later
  // renders.
  const [initial] = useState(() => completeFormValues(defaultMailFilterRule));
  // `apply` belongs to the form and not to the stored rule, so it is added here.
  const [saved] = useState(() => ({ ...initial, apply: noApplyPart }));

  /** Saving replaces the whole rule, and another computer may have changed some of it. */
  async function loadLatest(ruleId: string) {
    // The reload has to finish before `value` is read, or the merge would start from the older
    // list. If the rule is no longer in the list the result is undefined, and saving falls back to
    // the values in the form.
    const list = settingsSDK.getMailFilterRuleListRM();
    await list.reload({ isSilence: true });
    const rule = list.value.rules.find((one) => one.id === ruleId);
    return rule && completeFormValues(convertMailFilterRuleToFormValues(rule));
  }

  const form = useForm({
    id: getRuleBackupId('filterRule', { id, initial }),
    saved,
    async save(_, { values, touched, applyEdits, creation }) {
      const valid = formValuesToValidMailFilterRule(values);
      if (valid.isErr()) {
        void message.error(t(problemKeys[valid.value.code] ?? 'setting.failedToSaveMsg'));
        return failed;
      }
      // An untouched stored rule needs no request, and leaving here also avoids the question about
      // deleting all mail. A new rule goes on even if untouched, because nothing is stored for it
      // yet.
      if (id && touched.length === 0) return succeeded;
      // Asked about the values the user sees, before anything is loaded or sent; a refusal ends
      // the save.
      if (deletesAllMail(valid.value) && !(await confirmDeletingAllMail())) return failed;
      const latest = id ? await loadLatest(id) : undefined;
      // `saved` lies underneath because the latest rule has no `apply`, which the form values
      // need. For a new rule `merged` stays undefined.
      const merged = latest && formValuesToValidMailFilterRule(applyEdits({ ...saved, ...latest }));
      // What two computers have changed could together delete all mail, which nobody has confirmed.
      const isUsable = merged?.isOk() && !deletesAllMail(merged.value);
      // Uses the targets just read where possible, so that a target verified while the dialog was
      // open is passed on with its current state.
      const targets = (latest ?? initial).actions.autoForward.value;
      // Suppose the user chose permanent deletion for a rule with a sender condition while another
      // computer removed its conditions. The merge would delete everything, so the form's own
      // values are sent, with the condition still in them.
      const rule = keepVerifiedTargets(isUsable ? merged.value : valid.value, targets);
      const result = await settingsSDK.saveMailFilterRule({ ...rule, id }, creation);
      report(result);
      if (result.isErr()) return failed;
      const { apply } = values;
      // The folder input is shown just for new rules, so this stays off when editing. Ticked
      // without a folder, it leaves the rule saved and warns that existing mail is not touched.
      if (apply.enabled) {
        if (apply.folderIds.length > 0) await executeRules([result.value.id], apply.folderIds);
        else void message.warning(t('setting.rules.tip.newMail'));
      }
      return succeeded;
    },
    onSaved: onSubmit,
    onClose: onCancel,
  });
  const { values, change } = form;
  // Fields that are still completing, such as a folder being created or a typed name being
  // resolved to an address, register through the context below, and the save waits for them.
  const { pendingFields, submit } = useSubmitWhenCompleted(form.submit);

  // The request names a stored rule, so `onVerify` is passed on only when there is an id.
  const verify = async (filterId: string, email: string) =>
    reportVerificationMail(await settingsSDK.sendMailFilterAutoForwardApply({ filterId, email }));

  return (
    <PendingFieldsContext value={pendingFields}>
      <SettingsFormDialog
        size="L"
        title={t(id ? 'setting.mailSetting.userMessageRule.edit' : 'settings.copy.mail.mail044007')}
        okText={t('misctext.save')}
        onSubmit={submit}
        onCancel={form.close}
      >
        <RuleNameInput name={values.name} enabled={values.enabled} onChange={change} />
        <SettingsBlockTitleV2>{t('setting.rules.conditions')}</SettingsBlockTitleV2>
        <SettingsHint style={{ marginBottom: 8 }}>
          {t(
            hasEnabled(values.conditions)
              ? 'setting.rules.conditions.all'
              : 'setting.rules.conditions.none',
          )}
        </SettingsHint>
        <TypingContext value={form.noteTyping}>
          <ConditionsEditor
            value={values.conditions}
            onChange={(conditions) => change({ conditions })}
          />
          <SettingsBlockTitleV2>{t('setting.rules.actions')}</SettingsBlockTitleV2>
          <ActionsEditor
            value={values.actions}
            onVerify={id ? (email) => verify(id, email) : undefined}
            onChange={(changes) =>
              change(({ actions }) => ({ actions: { ...actions, ...changes } }))
            }
          />
        </TypingContext>
        {!id && <ApplyNewRuleToFoldersEditor {...form.field('apply')} />}
      </SettingsFormDialog>
    </PendingFieldsContext>
  );
}

type Opened = Pick<EditorProps, 'defaultMailFilterRule'>;

/**
 * Saving and cancelling finish the call alike, so the opener isn't told which one happened.
 */
const AwaitedModal = ({ onFinish, ...rule }: Opened & { onFinish: () => void }) => (
  <MailFilterRuleEditorModal {...rule} onSubmit={onFinish} onCancel={onFinish} />
);

/** `showModal` takes a saved rule, the start of a new one, or nothing. Render `modal` once. */
export function useMailFilterRuleEditorModal() {
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedModal);
  // The conversion drops the id, so it is added again here. A rule without one opens prefilled but
  // is saved as new.
  const showModal = (rule?: Partial<MailFilterRule>) =>
    show({
      defaultMailFilterRule: { ...(rule && convertMailFilterRuleToFormValues(rule)), id: rule?.id },
    });
  return { showModal, modal: ctxHolder };
}
