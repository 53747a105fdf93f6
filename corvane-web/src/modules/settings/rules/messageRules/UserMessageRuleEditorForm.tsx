import { CorVaneButton, CorVaneCheckbox, useRunningFn } from 'corvane-component';
import { RuleFlowStage } from 'corvane-interface';
import { type SubmitEvent, useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { css, styled } from 'styled-components';
import { type FormOptions, useForm } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsFieldError,
  SettingsFieldset,
  SettingsHint,
  SettingsRadioGroup,
  SettingsSelect,
  useFocusAfterSave,
} from '../../frame/index.ts';
import { RuleNameInput } from '../inputs/RuleNameInput.tsx';
import { TypingContext } from '../inputs/typingContext.ts';
import { PendingFieldsContext, useSubmitWhenCompleted } from '../inputs/useSubmitWhenCompleted.ts';
import { getRuleBackupId } from '../ruleValues.ts';
import type { ActionType } from './actionItems.ts';
import { isActionAvailableAt, validateActionItem } from './actionOptions.ts';
import { isFieldAvailableAt } from './conditionOptions.ts';
import { FlatRuleGroup, type FlatRuleGroupHandle } from './FlatRuleGroup.tsx';
import { FormStep } from './formParts.tsx';
import type { UserMessageRuleFormValues } from './formValues.ts';
import { UserMessageRuleActionEditor } from './UserMessageRuleActionEditor.tsx';

export type FooterStyle = 'modal' | 'page';

const modalLayout = css`
  display: flex;
  flex: 1;
  flex-direction: column;
  min-height: 0;

  > div {
    flex: 1;
    overflow-y: auto;
    padding: 4px 24px 20px;
  }

  > footer {
    flex-direction: row-reverse;
    margin: 0;
    padding-inline: 24px;
    background: none;
  }
`;

const Form = styled.form<{ $footerStyle: FooterStyle }>`
  > footer {
    position: sticky;
    z-index: 2;
    bottom: 0;
    display: flex;
    gap: 8px;
    margin: 16px 0 -24px;
    padding: 12px 32px;
    border-top: 1px solid ${({ theme }) => theme.colorLineLight};
    background: ${({ theme }) => theme.colorBackgroundContainer};
  }

  ${({ $footerStyle }) => $footerStyle === 'modal' && modalLayout}
`;

export type RuleEditorValues = UserMessageRuleFormValues & {
  /** Whether to apply the rule to the mail that is there when it is saved. */
  runsOnStoredMail: boolean;
};

export function UserMessageRuleEditorForm({
  ruleId,
  initialValues,
  hasFurtherGroups,
  footerStyle,
  onSave,
  onCancel,
}: {
  ruleId?: string;
  initialValues: UserMessageRuleFormValues;
  /** The rule has conditions that this editor doesn't show. */
  hasFurtherGroups: boolean;
  footerStyle: FooterStyle;
  onSave: FormOptions<RuleEditorValues>['save'];
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const id = useId();
  const [saved] = useState(() => ({ ...initialValues, runsOnStoredMail: false }));
  const [lacksName, setLacksName] = useState(false);
  const [actionErrors, setActionErrors] = useState<(string | undefined)[]>([]);
  const rule = useForm<RuleEditorValues>({
    id: getRuleBackupId('messageRule', { id: ruleId, initial: initialValues }),
    saved,
    save: onSave,
  });
  const { values, isSaving } = rule;
  const group = useRef<FlatRuleGroupHandle>(null);
  const rememberFocus = useFocusAfterSave(isSaving);
  const { flowStage, conditionMode, conditions, actions } = values;
  const isActionAvailable = (type: ActionType) => isActionAvailableAt(flowStage, type);

  function change(changes: Partial<RuleEditorValues>) {
    if ('displayName' in changes) setLacksName(false);
    if ('conditionMode' in changes) group.current?.clearErrors();
    if ('actions' in changes || 'flowStage' in changes) setActionErrors([]);
    rule.change(changes);
  }

  function validate() {
    const hasName = Boolean(values.displayName.trim());
    const problems = actions.map((action) => validateActionItem({ action, t }));
    const areConditionsValid = conditionMode === 'ALWAYS' || group.current?.validate(conditions);
    const areActionsAvailable = actions.every(({ type }) => !type || isActionAvailable(type));
    setLacksName(!hasName);
    setActionErrors(problems);
    return hasName && areConditionsValid && areActionsAvailable && !problems.some(Boolean);
  }

  const { pendingFields, ...completion } = useSubmitWhenCompleted((form: HTMLFormElement) => {
    if (flushSync(validate)) {
      rememberFocus();
      void rule.submit();
    } else {
      form
        .querySelector<HTMLElement>('input[aria-invalid=true], [data-invalid=true] input')
        ?.focus();
    }
  });

  const [isCompleting, submit] = useRunningFn(completion.submit);

  function handleSubmit(event: SubmitEvent<HTMLFormElement>) {
    event.preventDefault();
    const form = event.currentTarget;
    // The form of a picker's dialog bubbles through its portal.
    if (!isSaving && event.target === form) void submit(form);
  }

  const step = (number: number, title: string) => ({ number, title, titleId: `${id}-${number}` });
  return (
    <Form noValidate $footerStyle={footerStyle} onSubmit={handleSubmit}>
      <div>
        <SettingsFieldset disabled={isSaving}>
          <FormStep {...step(1, t('misctext.name'))} indentBody>
            <RuleNameInput
              name={values.displayName}
              enabled={values.isEnabled}
              isInvalid={lacksName}
              onChange={({ name, enabled }) => change({ displayName: name, isEnabled: enabled })}
            />
            {lacksName && (
              <SettingsFieldError>
                {t('setting.mailSetting.mailFilterRule.prompt.nameEmpty')}
              </SettingsFieldError>
            )}
          </FormStep>
          <FormStep
            {...step(2, t('setting.rules.flowStage'))}
            headerControl={
              <SettingsRadioGroup
                aria-label={t('setting.rules.flowStage')}
                options={Object.values(RuleFlowStage).map((value) => ({
                  value,
                  label: t(`setting.rules.flowStage.${value}`),
                }))}
                value={flowStage}
                onChange={(next) => change({ flowStage: next })}
              />
            }
          />
          <TypingContext value={rule.noteTyping}>
            <FormStep
              {...step(3, t('setting.rules.conditions'))}
              indentBody
              headerControl={
                <SettingsSelect
                  aria-label={t('setting.rules.conditionMode')}
                  width={280}
                  options={(['AND', 'OR', 'ALWAYS'] as const).map((value) => ({
                    value,
                    label: t(`setting.rules.conditionMode.${value}`),
                  }))}
                  value={conditionMode}
                  onChange={(next) => change({ conditionMode: next })}
                />
              }
            >
              {conditionMode !== 'ALWAYS' && (
                <>
                  <FlatRuleGroup
                    ref={group}
                    value={{ children: conditions }}
                    isFieldAvailable={(field) => isFieldAvailableAt(flowStage, field)}
                    onChange={({ children }) => change({ conditions: children })}
                  />
                  {hasFurtherGroups && (
                    <SettingsHint>{t('setting.rules.furtherGroups')}</SettingsHint>
                  )}
                </>
              )}
            </FormStep>
            <FormStep {...step(4, t('setting.rules.actions'))} indentBody>
              <PendingFieldsContext value={pendingFields}>
                <UserMessageRuleActionEditor
                  ruleId={ruleId}
                  value={actions}
                  errors={actionErrors}
                  isActionAvailable={isActionAvailable}
                  onChange={(next) => change({ actions: next })}
                />
              </PendingFieldsContext>
              <CorVaneCheckbox
                checked={values.stopProcessingRules}
                onChange={({ target }) => change({ stopProcessingRules: target.checked })}
              >
                {t('setting.rules.stop')}
              </CorVaneCheckbox>
              <CorVaneCheckbox
                checked={values.runsOnStoredMail}
                onChange={({ target }) => change({ runsOnStoredMail: target.checked })}
              >
                {t('setting.rules.runAfterSaving')}
              </CorVaneCheckbox>
            </FormStep>
          </TypingContext>
        </SettingsFieldset>
      </div>
      <footer role="none">
        <CorVaneButton type="primary" htmlType="submit" loading={isSaving || isCompleting}>
          {t('misctext.save')}
        </CorVaneButton>
        <CorVaneButton disabled={isSaving} onClick={onCancel}>
          {t('misctext.cancel')}
        </CorVaneButton>
      </footer>
    </Form>
  );
}
