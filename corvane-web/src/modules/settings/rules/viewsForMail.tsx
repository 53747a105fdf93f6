import { useReactiveValue } from 'corvane-component';
import { SystemTagIds } from 'corvane-core-sdk/constants';
import type { ShownProfile } from 'corvane-request-routes';
import type { Person } from 'corvane-spec';
import { useEffect, useEffectEvent } from 'react';
import { useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { ImportantRulesProps } from '#web/service/contributions/index.ts';
import { useMailFilterRuleList } from './filterRules/filterRuleHooks.ts';
import { useMailFilterRuleDetailModal } from './filterRules/MailFilterRuleDetailModal.tsx';
import { useMailFilterRuleEditorModal } from './filterRules/MailFilterRuleEditorModal.tsx';
import { createEmptyConditionItem } from './messageRules/conditionItems.ts';
import { useUserMessageRuleEditorModal } from './messageRules/editors.tsx';
import {
  createImportantUserMessageRuleFormValues,
  createUserMessageRuleFormValues,
} from './messageRules/formValues.ts';
import { createMailRuleDisplayNameFromMail } from './ruleName.ts';

export type NewRuleRequest = { sender: ShownProfile };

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

/** Calls `open` with the name and the sender of the new rule, once for each request. */
function useOpenForSender(
  request: NewRuleRequest,
  open: (start: { name: string; sender: Person }) => void,
) {
  const { t } = useTranslation();
  const openFor = useEffectEvent(({ sender }: NewRuleRequest) => {
    const { displayEmail: email = '', displayName = '' } = sender;
    const name = createMailRuleDisplayNameFromMail(
      { from: { displayName: displayName || email } },
      t,
    );
    open({ name, sender: { email, name: displayName } });
  });
  useEffect(() => openFor(request), [request]);
}

function NewFilterRuleForSender(props: { request: NewRuleRequest }) {
  const { showModal, modal } = useMailFilterRuleEditorModal();
  useOpenForSender(props.request, ({ name, sender }) =>
    showModal({
      name,
      enabled: true,
      conditions: {
        from: {
          operation: 'equal',
          mailBoxes: [sender],
          keyword: sender.name,
          mainAccountSensitive: false,
        },
      },
    }),
  );
  return modal;
}

function NewMessageRuleForSender(props: { request: NewRuleRequest }) {
  const { create, ctxHolder } = useUserMessageRuleEditorModal();
  useOpenForSender(props.request, ({ name, sender }) => {
    const value = { recipients: [sender], mainAccountSensitive: false };
    const condition = {
      ...createEmptyConditionItem(),
      fieldType: 'from',
      operator: 'equal',
      value,
    } as const;
    void create(createUserMessageRuleFormValues({ displayName: name, conditions: [condition] }));
  });
  return ctxHolder;
}

/** Opens the editor on mount, and again for each new request. */
export function NewRuleForSender(props: { request: NewRuleRequest }) {
  const { enableMailRuleV2 } = useFeatureSet();
  return enableMailRuleV2 ? (
    <NewMessageRuleForSender {...props} />
  ) : (
    <NewFilterRuleForSender {...props} />
  );
}
