import type { EitherResult } from 'corvane-err-utils';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ErrorMessage } from './ErrorMessage.tsx';
import { SpinLoading } from './SpinLoading.tsx';

/** Stands in the place of a view that needs the account list, for as long as there is none. */
export function AccountListStatus({ result }: { result?: EitherResult<unknown> }) {
  const { t } = useTranslation();
  if (!result) return <SpinLoading />;
  if (result.isOk()) return null;
  const { message, code, traceId } = result.value;
  return (
    <ErrorMessage
      message={message ?? t('misctext.loadFailed')}
      code={code}
      traceId={traceId}
      t={t}
    />
  );
}
