import type { TFunction } from 'i18next';
import type { ReactNode } from 'react';

export interface ErrorMessageProps {
  /** What went wrong, in words: the error record's own message or a translated one. */
  message: ReactNode;
  code: string;
  traceId?: string;
  t: TFunction;
}

/** Says what went wrong, with the error code that support requests. */
export function ErrorMessage({ message, code, traceId, t }: ErrorMessageProps) {
  return (
    <>
      {message}
      {t('misctext.errorCode.suffix', { code: traceId ? `${code}-${traceId.slice(0, 6)}` : code })}
    </>
  );
}
