import type { BaseDeps } from '../../base/baseDeps.ts';
import { bindDeps } from '../../base/bindDeps.ts';
import { createModelCache } from '../../base/createModelCache.ts';
import type { ServerTaskDeps } from '../../serverTask/ServerTaskListReactiveModel.ts';
import { getMailDetailAsync, type MailDetailParams } from './getMailDetailAsync.ts';
import { loadSessionInfo } from './loadSession.ts';
import { MailDetailReactiveModel } from './MailDetailReactiveModel.ts';
import { ignoreReadReceipt, sendReadReceipt } from './readReceipt.ts';
import { SessionDetailReactiveModel } from './SessionDetailReactiveModel.ts';

export type DetailCacheState = 'ready_hit' | 'inflight_reuse' | 'miss';

type OnCacheAccess = (state: DetailCacheState) => void;

interface DetailModel {
  value: { isLoading: boolean; error?: unknown };
  reload(): Promise<unknown>;
  dropFromCache(): void;
}

/** Views that show the same item share one model and one load. A failed model is retried. */
function createDetailCache<Model extends DetailModel>(
  deps: BaseDeps,
  limits: { maxSize: number; maxIdleMs: number },
) {
  const cache = createModelCache<Model>(deps, limits);

  function get(key: string, create: () => Model, onCacheAccess?: OnCacheAccess): Model {
    const cached = cache.get(key);
    if (!cached) {
      onCacheAccess?.('miss');
      const model = create();
      cache.set(key, model);
      return model;
    }
    const { isLoading, error } = cached.value;
    const state = isLoading ? 'inflight_reuse' : error ? 'miss' : 'ready_hit';
    onCacheAccess?.(state);
    if (state === 'miss') void cached.reload();
    return cached;
  }

  return { get, reset: () => cache.clear() };
}

export function createGetSessionDetailAPI(deps: BaseDeps) {
  // Short-lived, because some changes (a mail deleted and restored) arrive without an event.
  const cache = createDetailCache<SessionDetailReactiveModel>(deps, {
    maxSize: 10,
    maxIdleMs: 3000,
  });
  return {
    getSessionDetailRM: (params: { sessionId: string }, onCacheAccess?: OnCacheAccess) =>
      cache.get(
        params.sessionId,
        () => new SessionDetailReactiveModel(deps, params),
        onCacheAccess,
      ),
    resetCache: cache.reset,
  };
}

export function createMailDetailSDK(deps: ServerTaskDeps) {
  const mails = createDetailCache<MailDetailReactiveModel>(deps, {
    maxSize: 20,
    maxIdleMs: 30_000,
  });
  /** Views can show a mail for longer than the cache keeps it. */
  const active = new Set<MailDetailReactiveModel>();
  function createMail(params: MailDetailParams) {
    const model = new MailDetailReactiveModel(deps, params);
    active.add(model);
    model.addCleanup(() => active.delete(model));
    return model;
  }
  const toKey = ({ charset = '', mailId, stableMimeId = '' }: MailDetailParams) =>
    `${charset}/${mailId}/${stableMimeId}`;
  return {
    getMailDetailRM: (params: MailDetailParams, onCacheAccess?: OnCacheAccess) =>
      mails.get(toKey(params), () => createMail(params), onCacheAccess),
    /** Loads nothing: returns undefined unless a view shows the mail or has done so a short time ago. */
    getCachedMailDetail: (mailId: string) =>
      active.values().find(({ value }) => value.detail?.mailId === mailId)?.value.detail,
    getSessionDetailRM: createGetSessionDetailAPI(deps).getSessionDetailRM,
    ...bindDeps(deps, { getMailDetailAsync, loadSessionInfo, sendReadReceipt, ignoreReadReceipt }),
  };
}
