/*
 * Wires the rule list of one settings page to the SDK's model, the two dialogs and the requests
 * for removing and switching. The rows come from that model, and reloading and moving are called
 * on it directly. Editing and adding share one dialog, which opens empty when it gets no rule.
 */
import { useCoreSDK } from '#web/hooks/index.ts';
import { type AccountPageProps, SettingsPage, useSettingsFeedback } from '../../frame/index.ts';
import { RuleList } from '../list/RuleList.tsx';
import {
  useMailFilterRuleList,
  useRemoveMailFilterRules,
  useUpdateRuleEnableStatus,
} from './filterRuleHooks.ts';
import { useMailFilterRuleDetailModal } from './MailFilterRuleDetailModal.tsx';
import { useMailFilterRuleEditorModal } from './MailFilterRuleEditorModal.tsx';

export function MailFilterRuleListContent(page: AccountPageProps) {
  const { settingsSDK } = useCoreSDK();
  const { check } = useSettingsFeedback();
  const list = useMailFilterRuleList();
  const editor = useMailFilterRuleEditorModal();
  const detail = useMailFilterRuleDetailModal();
  const remove = useRemoveMailFilterRules();
  const updateStatus = useUpdateRuleEnableStatus();

  // Stays undefined until the model has been read. The dialogs are rendered outside it, so they
  // don't depend on the list being there.
  const content = list && (
    <RuleList
      rows={list.rules}
      isLoading={list.isLoading}
      error={list.error}
      reload={() => settingsSDK.getMailFilterRuleListRM().reload()}
      onAdd={() => editor.showModal()}
      onEdit={editor.showModal}
      onDetail={(ruleDetail) => detail.showModal({ ruleDetail })}
      onRemove={(ids) => remove.action({ ids })}
      onSwitch={({ id }, enabled) => updateStatus.action({ id, enabled })}
      onMove={async ({ id: filterId }, direction) =>
        check(
          await settingsSDK.getMailFilterRuleListRM().move({ filterId, direction }),
          'setting.rules.moveFailed',
        )
      }
    />
  );
  return (
    <>
      <SettingsPage {...page} content={content} />
      {editor.modal}
      {detail.mailFilterRuleDetailModal}
    </>
  );
}
