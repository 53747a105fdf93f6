import { useEffect, useMemo } from 'react';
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
  const { isLoading, data, reload } = useAsyncResult(
    useMemo(
      () => (enableLoadSessionOpenApi ? () => mailSDK.loadSessionInfo({ sessionId }) : undefined),
      [enableLoadSessionOpenApi, mailSDK, sessionId],
    ),
  );

  const count = data?.messageCount ?? 0;
  const isAlone = !isLoading && count <= 1;
  // The related mail can arrive later: as a reply, or because the cache didn't have it yet.
  useEffect(() => {
    if (!isAlone) return;
    return eventBus.subscribe({
      MailIncrementUpdate({ affectedSessionIds }) {
        if (affectedSessionIds?.includes(sessionId)) reload();
      },
    });
  }, [isAlone, eventBus, sessionId, reload]);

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
