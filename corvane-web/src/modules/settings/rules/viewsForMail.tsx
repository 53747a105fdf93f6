import { useReactiveValue } from 'corvane-component';
import { SystemTagIds } from 'corvane-core-sdk/constants';
import { type ImportantRulesProps, useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useMailFilterRuleList } from './filterRules/filterRuleHooks.ts';
import { useMailFilterRuleDetailModal } from './filterRules/MailFilterRuleDetailModal.tsx';
import { useMailFilterRuleEditorModal } from './filterRules/MailFilterRuleEditorModal.tsx';
import { useUserMessageRuleEditorModal } from './messageRules/editors.tsx';
import { createImportantUserMessageRuleFormValues } from './messageRules/formValues.ts';

export function ImportantFilterRules({ children }: ImportantRulesProps) {
  const { t } = useTranslation();
  const list = useMailFilterRuleList();
  const detail = useMailFilterRuleDetailModal();
  const editor = useMailFilterRuleEditorModal();
  const { settingsSDK } = useCoreSDK();
  const { important } = SystemTagIds;
  return (
    <>
      {children({
        isLoading: list?.isLoading ?? true,
        error: list?.error,
        reload: () => settingsSDK.getMailFilterRuleListRM().reload(),
        actionLabel: t('misctext.viewDetail'),
        rules: (list?.rules ?? [])
          .filter(({ actions }) => actions.setTags.includes(important))
          .map(({ id, name, ...ruleDetail }) => ({
            id,
            name,
            onEdit: () => detail.showModal({ ruleDetail }),
          })),
        onAdd: () =>
          editor.showModal({
            name: '',
            enabled: true,
            actions: { setTags: [important], autoForwardTargets: [] },
          }),
      })}
      {detail.mailFilterRuleDetailModal}
      {editor.modal}
    </>
  );
}

export function ImportantMessageRules({ children }: ImportantRulesProps) {
  const { t } = useTranslation();
  const model = useCoreSDK().settingsSDK.getUserMessageRuleListRM();
  const { rules, isLoading, error } = useReactiveValue(model).value;
  const { create, edit, ctxHolder } = useUserMessageRuleEditorModal();
  return (
    <>
      {children({
        isLoading,
        error,
        reload: () => model.reload(),
        actionLabel: t('misctext.edit'),
        rules: rules
          .filter(({ actions }) => actions.markAsImportance)
          .map(({ id, displayName }) => ({ id, name: displayName, onEdit: () => edit(id) })),
        onAdd: () => create(createImportantUserMessageRuleFormValues()),
      })}
      {ctxHolder}
    </>
  );
}
