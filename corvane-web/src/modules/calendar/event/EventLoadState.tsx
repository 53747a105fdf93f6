/*
 * Covers the two ways in which loading an event can fall short: nothing to show yet, and an event
 * on show whose refresh failed. Both take the same error and reload function, but read a missing
 * error differently.
 */
import type { BasicError } from 'corvane-err-utils';
import { ErrorMessage, ErrorResult, ListLoading } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { TextLink, Warning } from './eventLayout.ts';

/**
 * An undefined `error` means "still loading" to `EventLoadState` and "nothing to report" to
 * `StaleEventWarning`.
 */
type LoadProps = { error: BasicError | undefined; reload: () => void };

/** Stands in for an event that hasn't loaded. */
export function EventLoadState({ error, reload }: LoadProps) {
  const { t } = useTranslation();
  if (!error) return <ListLoading rows={4} rowHeight={32} />;
  return (
    <ErrorResult
      noImage
      style={{ padding: 24 }}
      errorCode={error.code}
      errorMessage={error.message || t('calendar.event.load.failed')}
      traceId={error.traceId}
      reload={reload}
    />
  );
}

/** Says that the event on show could not be refreshed. */
export function StaleEventWarning({ error, reload }: LoadProps) {
  const { t } = useTranslation();
  if (!error) return null;
  // `||` rather than `??`, so that an empty message is replaced by the general text as well.
  const message = error.message || t('calendar.event.refresh.failed');
  return (
    <Warning role="alert">
      <ErrorMessage code={error.code} traceId={error.traceId} message={message} t={t} />{' '}
      <TextLink onClick={reload}>{t('misctext.retry')}</TextLink>
    </Warning>
  );
}
