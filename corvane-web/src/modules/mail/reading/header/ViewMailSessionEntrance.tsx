import { usePromiseResource } from 'corvane-component';
import type { EitherResult } from 'corvane-err-utils';
import { useEffect } from 'react';
import { useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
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
  const { resource, connectPromise, reconnect } =
    usePromiseResource<EitherResult<{ messageCount: number }>>();
  useEffect(() => {
    if (!enableLoadSessionOpenApi) return;
    return connectPromise(() => mailSDK.loadSessionInfo({ sessionId }));
  }, [connectPromise, enableLoadSessionOpenApi, mailSDK, sessionId]);

  const count = resource?.data?.isOk() ? resource.data.value.messageCount : 0;
  const isAlone = resource?.isLoading === false && count <= 1;
  // The related mail can arrive later: as a reply, or because the cache didn't have it yet.
  useEffect(() => {
    if (!isAlone) return;
    return eventBus.subscribe({
      MailIncrementUpdate({ affectedSessionIds }) {
        if (affectedSessionIds?.includes(sessionId)) reconnect();
      },
    });
  }, [isAlone, eventBus, sessionId, reconnect]);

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
