import { usePromiseResource, useUnescapedTFunction } from 'corvane-component';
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
  const t = useUnescapedTFunction(useTranslation().t);
  const { mailSDK } = useCoreSDK();
  const { enableLoadSessionOpenApi } = useFeatureSet();
  const { resource, connectPromise } = usePromiseResource<EitherResult<{ messageCount: number }>>();
  useEffect(() => {
    if (!enableLoadSessionOpenApi) return;
    return connectPromise(() => mailSDK.loadSessionInfo({ sessionId }));
  }, [connectPromise, enableLoadSessionOpenApi, mailSDK, sessionId]);

  const count = resource?.data?.isOk() ? resource.data.value.messageCount : 0;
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
