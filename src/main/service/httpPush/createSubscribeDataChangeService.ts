import type { AccessTokenManager } from 'corvane-httpclient';
import { type ChangeNotice, HTTPPushService, type PushCallbacks } from './HTTPPushService.ts';

export const SubscribeApiPath = '/subscribe/v1';

const tagNoticeIntervalMs = 5 * 60_000;

export const ChangeNoticeType = {
  MailChange: 'MailChange',
  FolderChange: 'FolderChange',
  TagChange: 'TagChange',
  /** Not every server pushes tag changes, so the client generates this notice periodically. */
  MailTagChange: 'ServerNotImplement',
} as const;

interface DataChangeCallbacks extends Pick<PushCallbacks, 'onError'> {
  onDataChange(notice: ChangeNotice): void;
}

export function subscribeTimerDataChange({
  onDataChange,
}: Pick<DataChangeCallbacks, 'onDataChange'>) {
  const type = ChangeNoticeType.MailTagChange;
  const timer = setInterval(
    () => onDataChange({ type, email: '', loginEmail: '', fp: '', data: { folders: [] } }),
    tagNoticeIntervalMs,
  );
  return { stop: () => clearInterval(timer) };
}

/** Subscribes to an account's change notices until it is disposed. */
export function createSubscribeDataChangeService(
  {
    accessTokenManager,
    pushGatewayHost,
    userAgent,
    connectStatus,
  }: {
    accessTokenManager: AccessTokenManager;
    pushGatewayHost: string;
    userAgent: string;
    connectStatus?: Pick<PushCallbacks, 'onConnected' | 'onDisconnect'>;
  },
  { syncFolders }: { syncFolders: readonly { folderType: number }[] },
  { onDataChange, onError }: DataChangeCallbacks,
) {
  const service = new HTTPPushService(accessTokenManager, pushGatewayHost, userAgent);
  const tagNotices = subscribeTimerDataChange({ onDataChange });
  const params = { type: 'increment', syncFolders: JSON.stringify(syncFolders) };
  return {
    ready: service.start(
      { api: SubscribeApiPath, params },
      { onPushEvent: onDataChange, onError, ...connectStatus },
    ),
    reconnect: () => service.reconnect(),
    dispose() {
      tagNotices.stop();
      service.dispose();
    },
  };
}
