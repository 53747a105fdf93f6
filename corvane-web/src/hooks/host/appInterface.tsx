import type { ReactNode } from 'react';
import type { AppInterface } from './appInterfaceTypes.ts';
import {
  createHostInterfaceContext,
  useAccountApi,
  useCrossAccountInterface,
  useSingleInterface,
  useUsingApi,
} from './hostInterface.ts';

const Context = createHostInterfaceContext<AppInterface>();

export function AppContextProvider({ api, children }: { api: AppInterface; children: ReactNode }) {
  return <Context value={useSingleInterface(Context, api)}>{children}</Context>;
}

export function CrossAccountAppContextProvider({
  getApi,
  children,
}: {
  getApi: (accountId?: string) => AppInterface;
  children: ReactNode;
}) {
  return <Context value={useCrossAccountInterface(getApi)}>{children}</Context>;
}

/** What the host lets a feature open or start. */
export const useApp = () =>
  useUsingApi(Context, 'useAppContext must be used within a AppContextProvider');

/** The same for one account, or nothing where the host serves a single account. */
export const useAccountAppApi = (accountId?: string) => useAccountApi(Context, accountId);
