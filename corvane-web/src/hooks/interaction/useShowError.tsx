import type { BasicError } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import { useCallback } from 'react';
import { ErrorMessage } from '#web/components/feedback/ErrorMessage.tsx';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useUserAgent } from '../host/userAgent.ts';

/** A toast of the same `key` takes its place, such as the success of the next attempt. */
export type ShowError = (error: BasicError, fallbackKey: ParseKeys, key?: string) => void;

/** Returns a function that shows an error toast: the error's message or the fallback, then its code. */
export function useShowError(): ShowError {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  return useCallback(
    ({ code, traceId, message: text }, fallbackKey, key) => {
      const content = (
        <ErrorMessage code={code} traceId={traceId} message={text || t(fallbackKey)} t={t} />
      );
      void message.error(key ? { content, key } : content);
    },
    [message, t],
  );
}
