import type { BasicError } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import { useCallback } from 'react';
import { ErrorMessage } from '#web/components/feedback/ErrorMessage.tsx';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useUserAgent } from '../host/userAgent.ts';

export type ShowError = (error: BasicError, fallbackKey: ParseKeys) => void;

/** Returns a function that shows an error toast: the error's message or the fallback, then its code. */
export function useShowError(): ShowError {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  return useCallback(
    ({ code, traceId, message: text }, fallbackKey) =>
      void message.error(
        <ErrorMessage code={code} traceId={traceId} message={text || t(fallbackKey)} t={t} />,
      ),
    [message, t],
  );
}
