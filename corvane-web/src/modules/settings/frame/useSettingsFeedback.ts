import { type BasicError, type EitherResult, isTimeout } from 'corvane-err-utils';
import { mayBeDone } from 'corvane-utils';
import type { ParseKeys } from 'i18next';
import { type ReactNode, useId } from 'react';
import { useCopyText, useReportOutcome, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { lowerCaseFirstLetter } from '#web/utils/index.ts';

const mayBeSent = (error: BasicError) => isTimeout(error) || mayBeDone(error);

/** The toasts and confirmations that all settings pages share. */
export function useSettingsFeedback() {
  const { t } = useTranslation();
  const { message, confirm } = useUserAgent();
  const showError = useShowError();
  const reportOutcome = useReportOutcome();
  const copy = useCopyText();
  const toastKey = useId();

  /** Shows a failure; returns whether the operation succeeded. */
  function check(result: EitherResult<unknown>, failedKey: ParseKeys = 'setting.failedToSaveMsg') {
    return reportOutcome(result, { failureKey: failedKey }).isSuccess;
  }

  return {
    check,
    /** Like `check`, for what sends a code or a mail, which may arrive although the response got lost. */
    checkSent: (result: EitherResult<unknown>, failedKey: ParseKeys) =>
      check(
        result,
        result.isErr() && mayBeSent(result.value) ? 'setting.sentWithoutResponse' : failedKey,
      ),
    /** Like `check`, and shows "Saved" after a success. */
    report(result: EitherResult<unknown>, failedKey: ParseKeys = 'setting.failedToSaveMsg') {
      if (result.isErr()) showError(result.value, failedKey, toastKey);
      else void message.success({ content: t('setting.successToSaveMsg'), key: toastKey });
      return result.isOk();
    },
    /** Like `check`; without the service's message, says "Couldn't" and the action's label. */
    checkAction(result: EitherResult<unknown>, actionKey: ParseKeys) {
      if (result.isOk()) return true;
      const actionDesc = lowerCaseFirstLetter(t(actionKey));
      const text = result.value.message || t('misctext.action.failed', { actionDesc });
      showError({ ...result.value, message: text }, actionKey);
      return false;
    },
    copy,
    /** `destructiveAction` is the label of what OK does, when that deletes something. */
    async confirm(content: ReactNode, destructiveAction?: string, cancelText?: string) {
      const { isConfirmed } = await confirm({
        title: t('misctext.prompt'),
        content,
        okText: destructiveAction,
        cancelText,
        isDestructive: Boolean(destructiveAction),
      });
      return isConfirmed;
    },
  };
}
