import { CorVaneCheckbox, useComponentToImperativeAPI } from 'corvane-component';
import type { MailFilterRule } from 'corvane-core-sdk';
import { useState } from 'react';
import {
  useCoreSDK,
  useFormBackup,
  useTrackUnsavedEdits,
  useUnsavedEdits,
  useUserAgent,
} from '#web/hooks/index.ts';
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
import { TypingContext, useRuleValues } from '../inputs/useRuleValues.ts';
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

const noApplyPart: ApplyPart = { enabled: false, folderIds: [] };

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

export function MailFilterRuleEditorModal({
  defaultMailFilterRule,
  onSubmit,
  onCancel,
}: EditorProps) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { report } = useSettingsFeedback();
  const { settingsSDK } = useCoreSDK();
  const edits = useUnsavedEdits();
  const executeRules = useExecuteRules();
  const confirmDeletingAllMail = useConfirmDeletingAllMail();
  const reportVerificationMail = useReportVerificationMail();
  const { id } = defaultMailFilterRule;
  const [initial] = useState(() => completeFormValues(defaultMailFilterRule));
  const rule = useRuleValues(initial, edits);
  const { values: form, change: setForm } = rule;
  const [apply, setApply] = useState(noApplyPart);
  const creation = useFormBackup({
    id: getRuleBackupId('filterRule', { id, initial }),
    edits,
    readContent: rule.readEdits,
    values: form,
    restore: rule.restore,
  });
  useTrackUnsavedEdits(rule.hasEdits || apply !== noApplyPart, { ownEdits: edits });
  const hasCondition = Object.values(form.conditions).some(({ enabled }) => enabled);

  async function save() {
    const valid = formValuesToValidMailFilterRule(form);
    if (valid.isErr()) {
      void message.error(t(problemKeys[valid.value.code] ?? 'setting.failedToSaveMsg'));
      return;
    }
    if (id && form === initial) return onSubmit();
    const deletesAll = !hasCondition && valid.value.actions.deletePermanently;
    if (deletesAll && !(await confirmDeletingAllMail())) return;
    const edited = keepVerifiedTargets(valid.value, initial.actions.autoForward.value);
    const saved = await settingsSDK.saveMailFilterRule({ ...edited, id }, creation);
    report(saved);
    if (saved.isErr()) return;
    edits.clear();
    if (apply.enabled) {
      if (apply.folderIds.length > 0) await executeRules([saved.value.id], apply.folderIds);
      else void message.warning(t('setting.rules.tip.newMail'));
    }
    onSubmit();
  }

  const { pendingFields, submit } = useSubmitWhenCompleted(save);

  const verify = async (filterId: string, email: string) =>
    reportVerificationMail(await settingsSDK.sendMailFilterAutoForwardApply({ filterId, email }));

  return (
    <PendingFieldsContext value={pendingFields}>
      <SettingsFormDialog
        size="L"
        title={t(id ? 'setting.mailSetting.userMessageRule.edit' : 'settings.copy.mail.mail044007')}
        okText={t('misctext.save')}
        onSubmit={submit}
        onCancel={() => edits.confirmLeave(onCancel)}
      >
        <RuleNameInput
          name={form.name}
          enabled={form.enabled}
          onChange={(changes) => setForm({ ...form, ...changes })}
        />
        <SettingsBlockTitleV2>{t('setting.rules.conditions')}</SettingsBlockTitleV2>
        <SettingsHint style={{ marginBottom: 8 }}>
          {t(hasCondition ? 'setting.rules.conditions.all' : 'setting.rules.conditions.none')}
        </SettingsHint>
        <TypingContext value={rule.noteTyping}>
          <ConditionsEditor
            value={form.conditions}
            onChange={(conditions) => setForm({ ...form, conditions })}
          />
          <SettingsBlockTitleV2>{t('setting.rules.actions')}</SettingsBlockTitleV2>
          <ActionsEditor
            value={form.actions}
            onVerify={id ? (email) => verify(id, email) : undefined}
            onChange={(changes) =>
              setForm((current) => ({ ...current, actions: { ...current.actions, ...changes } }))
            }
          />
        </TypingContext>
        {!id && <ApplyNewRuleToFoldersEditor value={apply} onChange={setApply} />}
      </SettingsFormDialog>
    </PendingFieldsContext>
  );
}

type Opened = Pick<EditorProps, 'defaultMailFilterRule'>;

const AwaitedModal = ({ onFinish, ...rule }: Opened & { onFinish: () => void }) => (
  <MailFilterRuleEditorModal {...rule} onSubmit={onFinish} onCancel={onFinish} />
);

/** `showModal` takes a saved rule, the start of a new one, or nothing. Render `modal` once. */
export function useMailFilterRuleEditorModal() {
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedModal);
  const showModal = (rule?: Partial<MailFilterRule>) =>
    show({
      defaultMailFilterRule: { ...(rule && convertMailFilterRuleToFormValues(rule)), id: rule?.id },
    });
  return { showModal, modal: ctxHolder };
}
