import { useEffect, useMemo, useRef } from 'react';
import { useAsyncResult, useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ArrowLinkButton } from './ArrowLinkButton.tsx';

export function ViewMailSessionEntrance({
  sessionId,
  openSession,
}: {
  sessionId: string;
  openSession: () => void;
}) {
  const { t } = useTranslation();
  const { mailSDK, eventBus } = useCoreSDK();
  const { enableLoadSessionOpenApi } = useFeatureSet();
  const { data, reload } = useAsyncResult(
    useMemo(
      () => (enableLoadSessionOpenApi ? () => mailSDK.loadSessionInfo({ sessionId }) : undefined),
      [enableLoadSessionOpenApi, mailSDK, sessionId],
    ),
  );

  /** Stays while it is requested again. */
  const latest = useRef({ sessionId, count: 0 });
  if (data) latest.current = { sessionId, count: data.messageCount };
  const count = latest.current.sessionId === sessionId ? latest.current.count : 0;
  // The related mail can arrive later: as a reply, or because the cache didn't have it yet.
  useEffect(
    () =>
      eventBus.subscribe({
        MailIncrementUpdate({ affectedSessionIds }) {
          if (affectedSessionIds?.includes(sessionId)) reload();
        },
      }),
    [eventBus, sessionId, reload],
  );

  const isEnabled = !enableLoadSessionOpenApi || count > 1;
  const enabledLabel =
    count > 1 ? t('mail.action.view.sessionWithMails', { count }) : t('mail.action.view.session');
  return (
    <ArrowLinkButton
      label={isEnabled ? enabledLabel : t('mail.action.noSession')}
      disabled={!isEnabled}
      onClick={(event) => {
        event.preventDefault();
        event.stopPropagation();
        openSession();
      }}
    />
  );
}
