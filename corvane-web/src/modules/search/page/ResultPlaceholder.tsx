import type { BasicError } from 'corvane-err-utils';
import { ErrorResult, Result, SpinLoading } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { SearchParams } from '../tab/searchTabState.ts';

/** Stands in for the results while there are none. */
export function ResultPlaceholder({
  query: { keywordParams, ...filters },
  error,
  isLoading,
  retry,
}: {
  query: SearchParams;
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
  const isNarrowed = Boolean(keywordParams?.keyword) || Object.keys(filters).length > 0;
  return (
    <Result
      type="noContent"
      title={t('misctext.noData')}
      subTitle={isNarrowed && t('search.empty.hint')}
    />
  );
}
