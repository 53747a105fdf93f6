import type { BasicError } from 'corvane-err-utils';
import { ErrorResult, Result, SpinLoading } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** Stands in for the results while there are none. */
export function ResultPlaceholder({
  error,
  isLoading,
  retry,
}: {
  error: BasicError | undefined;
  isLoading: boolean;
  retry: () => unknown;
}) {
  const { t } = useTranslation();
  if (error) {
    const { code, message, traceId } = error;
    return (
      <ErrorResult
        errorCode={code}
        errorMessage={message || t('misctext.loadFailed')}
        traceId={traceId}
        reload={retry}
      />
    );
  }
  if (isLoading) return <SpinLoading size="small" />;
  return <Result type="noContent" title={t('misctext.noData')} subTitle={t('search.empty.hint')} />;
}
