import { type BasicError, ok } from 'corvane-err-utils';
import { useMemo } from 'react';
import { type GetAccountCoreSdk, useAsyncResult } from '#web/hooks/index.ts';
import {
  type AccountSource,
  loadAccountTargets,
  mergeSharedMailboxTargets,
} from './sharedMailboxes.ts';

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
  const scope = getAccountScope(sources);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list of accounts is a new one in each render.
  const load = useMemo(
    () =>
      sources &&
      (async () => {
        const results = await Promise.all(
          sources.map((source) => loadAccountTargets(source, getAccountCoreSdk)),
        );
        return ok({
          mailboxes: mergeSharedMailboxTargets(
            results.flatMap((one) => (one.isOk() ? one.value : [])),
          ),
          errors: results.flatMap((one) => (one.isErr() ? one.value : [])),
        });
      }),
    [scope],
  );
  const { data, isLoading, reload } = useAsyncResult(load);

  if (accountScopeError) return { mailboxes: [], errors: [accountScopeError], loading: false };
  return {
    mailboxes: data?.mailboxes ?? [],
    errors: data?.errors ?? [],
    loading: isLoading,
    retry: sources && reload,
  };
}
