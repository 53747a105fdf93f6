import type { BasicError } from 'corvane-err-utils';
import { ErrorResult, Result, SpinLoading } from '#web/components/index.ts';
import { useIsLate } from '#web/hooks/useIsLate.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { SearchParams } from '../tab/searchTabState.ts';

/** Most searches are faster. A spinner would only flash, and hold them up: its styles come and go. */
const spinnerDelayMs = 150;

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
  const isLate = useIsLate(spinnerDelayMs);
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
  if (isLoading) return isLate && <SpinLoading size="small" />;
  const isNarrowed = Boolean(keywordParams?.keyword) || Object.keys(filters).length > 0;
  return (
    <Result
      type="noContent"
      title={t('misctext.noData')}
      subTitle={isNarrowed && t('search.empty.hint')}
    />
  );
}
