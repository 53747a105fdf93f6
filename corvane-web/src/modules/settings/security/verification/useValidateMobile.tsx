/*
 * Asks for the code sent to a mobile, while the caller decides how that code is sent and checked.
 * `showModal` passes the caller's functions to the dialog, and a successful result from `onSubmit`
 * or `onValidateByQuestions` goes on unchanged to `onFinish`. Cancelling finishes with `failed`.
 * The caller must render `modalPlaceholder`.
 */
import { CorVaneButton, useComponentToImperativeAPI } from 'corvane-component';
import type { EitherResult } from 'corvane-err-utils';
import { useState } from 'react';
import { type CommandResult, failed } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsDescription, SettingsFormDialog } from '../../frame/index.ts';
import { CheckCodeField } from './CheckCodeField.tsx';
import { type Finishes, getCancelled } from './verificationResult.ts';

interface MobileCheck {
  modalTitle: string;
  mobileToDisplay: string;
  onSendCheckCodeToMobile: () => Promise<EitherResult<unknown>>;
  /**
   * Receives the code without outer spaces: ` 123 ` arrives as `123`.
   */
  onSubmit: (proof: { checkCode: string }) => Promise<CommandResult>;
  /**
   * Without it, the dialog has no link to the security questions.
   */
  onValidateByQuestions?: () => Promise<CommandResult>;
}

function ValidateMobileModal({
  modalTitle,
  mobileToDisplay,
  onSendCheckCodeToMobile,
  onSubmit,
  onValidateByQuestions,
  onFinish,
}: MobileCheck & Finishes) {
  const { t } = useTranslation();
  const [code, setCode] = useState('');
  // A refused result ends here without a message, so the functions passed in must report their own
  // failures. The dialog then stays open and keeps the typed code for correction.
  const finishIfPassed = (result: CommandResult) => result.isSuccess && onFinish(result);
  return (
    <SettingsFormDialog
      title={modalTitle}
      okDisabled={!code.trim()}
      footerLeading={
        onValidateByQuestions && (
          <CorVaneButton
            type="link"
            style={{ marginInlineStart: -8 }}
            onClick={() => onValidateByQuestions().then(finishIfPassed)}
          >
            {t('setting.security.useQuestions')}
          </CorVaneButton>
        )
      }
      onSubmit={() => onSubmit({ checkCode: code.trim() }).then(finishIfPassed)}
      onCancel={() => onFinish(failed)}
    >
      <SettingsDescription>
        {t('setting.security.mobileCheck.tip', { mobile: mobileToDisplay })}
      </SettingsDescription>
      <CheckCodeField autoFocus value={code} onChange={setCode} onSend={onSendCheckCodeToMobile} />
    </SettingsFormDialog>
  );
}

export function useValidateMobile() {
  const { show, ctxHolder } = useComponentToImperativeAPI(ValidateMobileModal, getCancelled);
  return { showModal: show, modalPlaceholder: ctxHolder };
}
