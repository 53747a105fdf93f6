import { useReactiveValue } from 'corvane-component';
import type { DetailCacheState, MailDetailParams } from 'corvane-core-sdk';
import { useMemo } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

interface DetailModel {
  loadStartedAtMs: number;
  reload(): Promise<unknown>;
}

function accessModel<Model extends DetailModel>(
  getModel: (onCacheAccess: (state: DetailCacheState) => void) => Model,
) {
  let cacheState: DetailCacheState = 'miss';
  const model = getModel((state) => {
    cacheState = state;
  });
  const firstLoadStart = model.loadStartedAtMs;
  return {
    model,
    reload: () => void model.reload(),
    getLoadInfo: () => ({
      loadStartedAtMs: model.loadStartedAtMs,
      cacheState: model.loadStartedAtMs === firstLoadStart ? cacheState : 'miss',
    }),
  };
}

// Both hooks get their model while rendering: the request starts before the skeleton is painted,
// and no render ever pairs a new id with the previous item's data.

export function useMail({ mailId, stableMimeId }: Omit<MailDetailParams, 'charset'>) {
  const { mailSDK } = useCoreSDK();
  const { model, reload, getLoadInfo } = useMemo(
    () => accessModel((onAccess) => mailSDK.getMailDetailRM({ mailId, stableMimeId }, onAccess)),
    [mailSDK, mailId, stableMimeId],
  );
  const { detail, error, isLoading, recallDetail } = useReactiveValue(model).value;
  const decodeMailByPassword = useMemo(() => model.decodeByPassword.bind(model), [model]);
  return {
    data: detail,
    error,
    isLoading,
    reload,
    isCurrentSnapshot: model.mailId === mailId,
    ...getLoadInfo(),
    recallDetail,
    decodeMailByPassword,
  };
}

export type MailSubscription = ReturnType<typeof useMail>;

export function useSession({ sessionId }: { sessionId: string }) {
  const { mailSDK } = useCoreSDK();
  const { model, reload, getLoadInfo } = useMemo(
    () => accessModel((onAccess) => mailSDK.getSessionDetailRM({ sessionId }, onAccess)),
    [mailSDK, sessionId],
  );
  const { detail, error, isLoading } = useReactiveValue(model).value;
  return {
    data: detail,
    error,
    isLoading,
    reload,
    isCurrentSnapshot: model.sessionId === sessionId,
    ...getLoadInfo(),
  };
}
