/*
 * Shows the user's message rules in a list and connects its buttons to the SDK and the rule
 * editor. Rows come from the rule list model, while adding and editing go to the editor page,
 * which is rendered beside the list. Removing, switching and moving await the SDK and hand the
 * checked or reported outcome back to the list.
 */
import { useReactiveValue } from 'corvane-component';
import { styled } from 'styled-components';
import { useCoreSDK, useReportOutcome } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type AccountPageProps, SettingsPage, useSettingsFeedback } from '../../frame/index.ts';
import { RuleList } from '../list/RuleList.tsx';
import { useUserMessageRuleEditorPage } from './editors.tsx';
import { createUserMessageRuleFormValues } from './formValues.ts';

/** The list stays mounted behind the editor, to keep its selection and get the focus back. */
const ListOrEditor = styled.div`
  display: contents;

  &:has([data-rule-editor]) > :first-child {
    display: none;
  }
`;

export function UserMessageRuleListContent(page: AccountPageProps) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { check } = useSettingsFeedback();
  const report = useReportOutcome();
  const editor = useUserMessageRuleEditorPage();
  const model = settingsSDK.getUserMessageRuleListRM();
  const { rules, isLoading, error } = useReactiveValue(model).value;

  async function remove(ids: string[]) {
    const result = await settingsSDK.removeUserMessageRules(ids);
    return report(result, { failureKey: 'setting.mailSetting.mailFilterRule.removeRulesFailed' });
  }

  // The spread keeps the rule's own fields next to the `name` and `enabled` that the list gets,
  // and the extra column relies on this to read `flowStage`.
  const content = (
    <RuleList
      rows={rules.map((rule) => ({ ...rule, name: rule.displayName, enabled: rule.isEnabled }))}
      isLoading={isLoading}
      error={error}
      reload={() => model.reload()}
      extraColumns={[
        {
          key: 'flowStage',
          title: t('setting.rules.flowStage'),
          width: 140,
          render: ({ flowStage }) => t(`setting.rules.flowStage.${flowStage}`),
        },
      ]}
      onAdd={() => editor.create(createUserMessageRuleFormValues())}
      onEdit={({ id }) => editor.edit(id)}
      onRemove={remove}
      onSwitch={async ({ id }, on) =>
        check(
          await settingsSDK.switchUserMessageRule(id, on),
          'setting.mailSetting.mailFilterRule.updateRuleSwitch',
        )
      }
      onMove={async ({ id: ruleId }, direction) =>
        check(
          await settingsSDK.getUserMessageRuleListRM().move({ ruleId, direction }),
          'setting.rules.moveFailed',
        )
      }
    />
  );
  // The order of the children matters: the style above hides the first child while an element with
  // `data-rule-editor` is inside, so the list has to come before the editor.
  return (
    <ListOrEditor>
      <SettingsPage {...page} content={content} />
      {editor.ctxHolder}
    </ListOrEditor>
  );
}
