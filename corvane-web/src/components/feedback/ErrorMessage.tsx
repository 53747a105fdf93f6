import { isInputError, isNetworkFailure } from 'corvane-err-utils';
import type { TFunction } from 'i18next';
import type { ReactNode } from 'react';

export interface ErrorMessageProps {
  /** What went wrong, in words: the error record's own message or a translated one. */
  message: ReactNode;
  code: string;
  traceId?: string;
  t: TFunction;
}

/**
 * The error code that support requests. Where no support helps, there is none: a missing connection
 * is said in words, and a wrong entry by the message itself.
 */
export function describeErrorCode(
  { code, traceId }: Pick<ErrorMessageProps, 'code' | 'traceId'>,
  t: TFunction,
): string {
  if (isInputError(code)) return '';
  if (isNetworkFailure(code)) return t('misctext.errorCode.offline');
  return t('misctext.errorCode.suffix', {
    code: traceId ? `${code}-${traceId.slice(0, 6)}` : code,
  });
}

/** Says what went wrong, and its error code. */
export function ErrorMessage({ message, t, ...error }: ErrorMessageProps) {
  const code = describeErrorCode(error, t);
  // The code in its brackets belongs to the last sentence.
  const text = code && typeof message === 'string' ? message.replace(/[.。]$/, '') : message;
  return (
    <>
      {text}
      {code}
    </>
  );
}
