import { createContext, type ReactNode, useContext, useMemo } from 'react';

type GetApi<Api> = (accountId?: string) => Api;

type HostInterface<Api> = {
  /** Returns the interface of an account; without an id, that of the page's default account. */
  getApi?: GetApi<Api>;
  usingApi: Api;
};

/**
 * Makes a host interface of which every account of the page has its own; using it where no host
 * gave one is a programming error and throws the message.
 */
export function createHostInterface<Api>(missingMessage: string) {
  const Context = createContext<HostInterface<Api> | undefined>(undefined);

  return {
    /** Puts one interface to use; those of other accounts stay within reach. */
    Provider({ api, children }: { api: Api; children: ReactNode }) {
      const getApi = useContext(Context)?.getApi;
      const value = useMemo(() => ({ getApi, usingApi: api }), [getApi, api]);
      return <Context value={value}>{children}</Context>;
    },
    /** Brings all accounts within reach and puts the default account's interface to use. */
    CrossAccountProvider({ getApi, children }: { getApi: GetApi<Api>; children: ReactNode }) {
      const value = useMemo(() => ({ getApi, usingApi: getApi() }), [getApi]);
      return <Context value={value}>{children}</Context>;
    },
    /** The interface in use. */
    useApi(): Api {
      const value = useContext(Context);
      if (!value) throw new Error(missingMessage);
      return value.usingApi;
    },
    /** For callers that learn the account only when they act. */
    useGetAccountApi: (): GetApi<Api> | undefined => useContext(Context)?.getApi,
    /** An account's interface, the same object as long as the account is the same, or nothing. */
    useAccountApi(accountId?: string): Api | undefined {
      const getApi = useContext(Context)?.getApi;
      return useMemo(() => getApi?.(accountId), [getApi, accountId]);
    },
  };
}
