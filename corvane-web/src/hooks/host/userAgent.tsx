import type { ReactNode } from 'react';
import {
  createHostInterfaceContext,
  useAccountApi,
  useCrossAccountInterface,
  useSingleInterface,
  useUsingApi,
} from './hostInterface.ts';
import type { UserAgent } from './userAgentTypes.ts';

const Context = createHostInterfaceContext<UserAgent>();

export function UserAgentContextProvider({
  api,
  children,
}: {
  api: UserAgent;
  children: ReactNode;
}) {
  return <Context value={useSingleInterface(Context, api)}>{children}</Context>;
}

export function CrossAccountUserAgentContextProvider({
  getApi,
  children,
}: {
  getApi: (accountId?: string) => UserAgent;
  children: ReactNode;
}) {
  return <Context value={useCrossAccountInterface(getApi)}>{children}</Context>;
}

/** What the host offers around the page. */
export const useUserAgent = () =>
  useUsingApi(Context, 'useUserAgent must be used within a UserAgentContextProvider');

/** The same for one account, or nothing where one user agent serves all of them. */
export const useAccountUserAgentApi = (accountId?: string) => useAccountApi(Context, accountId);

/** @deprecated Take `downloadFile` of `useUserAgent`. */
export const useDownloadFile = () => useUserAgent().downloadFile;
