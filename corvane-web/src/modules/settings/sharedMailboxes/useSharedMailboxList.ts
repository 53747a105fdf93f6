import { usePromiseResource } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import { useEffect, useEffectEvent } from 'react';
import type { GetAccountCoreSdk } from '#web/hooks/index.ts';
import {
  type AccountSource,
  loadAccountTargets,
  mergeSharedMailboxTargets,
  type SharedMailboxEntry,
} from './sharedMailboxes.ts';

type Loaded = { scope: string; mailboxes: SharedMailboxEntry[]; errors: BasicError[] };

export const getAccountScope = (sources: readonly AccountSource[] | undefined) =>
  `accounts:${sources?.map(({ accountId, email }) => `${accountId}:${email}`).join('|') ?? 'pending'}`;

/** What is shared with any of the accounts. One that fails adds an error and hides no other's. */
export function useSharedMailboxList({
  sources,
  accountScopeError,
  getAccountCoreSdk,
}: {
  sources: readonly AccountSource[] | undefined;
  accountScopeError: BasicError | undefined;
  getAccountCoreSdk: GetAccountCoreSdk;
}) {
  const { resource, connectPromise, reconnect } = usePromiseResource<Loaded>();
  const scope = getAccountScope(sources);
  const connect = useEffectEvent(
    (scope: string) =>
      sources &&
      connectPromise(async () => {
        const results = await Promise.all(
          sources.map((source) => loadAccountTargets(source, getAccountCoreSdk)),
        );
        return {
          scope,
          mailboxes: mergeSharedMailboxTargets(
            results.flatMap((one) => (one.isOk() ? one.value : [])),
          ),
          errors: results.flatMap((one) => (one.isErr() ? one.value : [])),
        };
      }),
  );
  useEffect(() => connect(scope), [scope]);

  if (accountScopeError) return { mailboxes: [], errors: [accountScopeError], loading: false };
  const loaded = resource?.data?.scope === scope ? resource.data : undefined;
  return {
    mailboxes: loaded?.mailboxes ?? [],
    errors: loaded?.errors ?? [],
    loading: !loaded,
    retry: sources && reconnect,
  };
}
