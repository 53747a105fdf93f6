/*
 * Checks the account's two security questions together with the characters in a picture. The
 * dialog loads the questions, `useImageCodeField` supplies the picture's field and its `proof`,
 * and `submit` joins both into the answers for the caller's `onSubmit`. A success goes to
 * `onFinish`; a refusal keeps the dialog open and asks for a new picture.
 */
import { useComponentToImperativeAPI } from 'corvane-component';
import type { SecurityAnswers } from 'corvane-core-sdk';
import { GlobalErrCode } from 'corvane-err-utils';
import { useState } from 'react';
import { type CommandResult, failed, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsDescription,
  SettingsField,
  SettingsFormDialog,
  SettingsInput,
  SettingsLoadError,
  SettingsLoading,
} from '../../frame/index.ts';
import { useAccountSecurityInfo } from '../modelHooks.ts';
import { useImageCodeField } from './useImageCodeField.tsx';
import { type Finishes, getCancelled } from './verificationResult.ts';

type QuestionsCheck = {
  modalTitle: string;
  onSubmit: (answers: SecurityAnswers) => Promise<CommandResult>;
};

/**
 * The order decides which message appears when several inputs are empty, because `submit` reports
 * the first match. The names must be keys of the answers that it builds.
 */
const requiredInputs = [
  [
    'questionAnswer1',
    GlobalErrCode.SETTINGS_VALIDATE_QUESTIONS_ANSWER_ONE_EMPTY,
    'setting.accountAndSecurity.securityQuestion.answer1.empty',
  ],
  [
    'questionAnswer2',
    GlobalErrCode.SETTINGS_VALIDATE_QUESTIONS_ANSWER_TWO_EMPTY,
    'setting.accountAndSecurity.securityQuestion.answer2.empty',
  ],
  [
    'verificationCode',
    GlobalErrCode.SETTINGS_VALIDATE_QUESTIONS_CHECK_CODE_EMPTY,
    'setting.accountAndSecurity.securityInfo.checkCode.empty',
  ],
] as const;

function ValidateSecurityQuestionsModal({
  modalTitle,
  onSubmit,
  onFinish,
}: QuestionsCheck & Finishes) {
  const { t } = useTranslation();
  const showError = useShowError();
  const { value: info, reload } = useAccountSecurityInfo();
  const { proof, field, refreshVerificationImage } = useImageCodeField();
  const [first, setFirst] = useState('');
  const [second, setSecond] = useState('');

  async function submit() {
    if (!proof) return;
    // Trimming comes before the empty check, so an answer of spaces counts as empty.
    const answers = { ...proof, questionAnswer1: first.trim(), questionAnswer2: second.trim() };
    // With an empty first answer and `Rex` as the second, this finds the `questionAnswer1` row,
    // and `onSubmit` isn't called. With no empty input, the fallback `[]` leaves all three names
    // undefined and the answers go out.
    const [name, code, messageKey] = requiredInputs.find(([input]) => !answers[input]) ?? [];
    if (code && messageKey) return showError({ code, reason: `${name} is empty` }, messageKey);
    const result = await onSubmit(answers);
    // The answers stay in their fields after a refusal, but the characters have to be read from a
    // new picture.
    if (result.isSuccess) onFinish(result);
    else refreshVerificationImage();
  }

  function renderQuestions() {
    // Loading and errors come first, or a missing `question1` would be shown as an account without
    // questions.
    if (info.isLoading) return <SettingsLoading rows={3} />;
    if (info.error) return <SettingsLoadError error={info.error} reload={reload} />;
    if (!info.question1)
      return <SettingsDescription>{t('setting.security.questions.missing')}</SettingsDescription>;
    return (
      <>
        <SettingsField label={info.question1}>
          <SettingsInput
            autoFocus
            value={first}
            onChange={({ target }) => setFirst(target.value)}
          />
        </SettingsField>
        <SettingsField label={info.question2}>
          <SettingsInput value={second} onChange={({ target }) => setSecond(target.value)} />
        </SettingsField>
        {field}
      </>
    );
  }

  return (
    <SettingsFormDialog
      title={modalTitle}
      okDisabled={!info.question1 || !proof}
      onSubmit={submit}
      onCancel={() => onFinish(failed)}
    >
      {renderQuestions()}
    </SettingsFormDialog>
  );
}

export function useValidateSecurityQuestions() {
  const { show, ctxHolder } = useComponentToImperativeAPI(
    ValidateSecurityQuestionsModal,
    getCancelled,
  );
  return { showModal: show, modalPlaceholder: ctxHolder };
}
