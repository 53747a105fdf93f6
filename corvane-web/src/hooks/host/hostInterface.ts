import { type Context, createContext, useContext, useMemo } from 'react';

type GetApi<Api> = (accountId?: string) => Api;

/** A host interface of which every account of the page has its own. */
type HostInterface<Api> = {
  /** Gives the interface of an account; without an id, that of the page's default account. */
  getApi?: GetApi<Api>;
  usingApi: Api;
};

export type HostInterfaceContext<Api> = Context<HostInterface<Api> | undefined>;

export const createHostInterfaceContext = <Api>(): HostInterfaceContext<Api> =>
  createContext<HostInterface<Api> | undefined>(undefined);

/** Makes what a provider of one interface hands down: other accounts stay within reach. */
export function useSingleInterface<Api>(
  context: HostInterfaceContext<Api>,
  api: Api,
): HostInterface<Api> {
  const getApi = useContext(context)?.getApi;
  return useMemo(() => ({ getApi, usingApi: api }), [getApi, api]);
}

/** Makes what a provider for all accounts hands down: the default account's interface is in use. */
export function useCrossAccountInterface<Api>(getApi: GetApi<Api>): HostInterface<Api> {
  return useMemo(() => ({ getApi, usingApi: getApi() }), [getApi]);
}

/** The interface in use; without a provider it throws the message. */
export function useUsingApi<Api>(context: HostInterfaceContext<Api>, missingMessage: string): Api {
  const value = useContext(context);
  if (!value) throw new Error(missingMessage);
  return value.usingApi;
}

/** An account's interface, the same object as long as the account is the same, or nothing. */
export function useAccountApi<Api>(
  context: HostInterfaceContext<Api>,
  accountId: string | undefined,
): Api | undefined {
  const getApi = useContext(context)?.getApi;
  return useMemo(() => getApi?.(accountId), [getApi, accountId]);
}
