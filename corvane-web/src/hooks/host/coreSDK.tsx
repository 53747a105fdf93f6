import type { ReactNode } from 'react';
import { createSeam } from './createSeam.ts';

export type AccountEndpoint = {
  /** Origin of the account's service, against which every service-relative path is resolved. */
  apiOrigin: string;
  /** Joined as prefix, `/internalLinks/` and the link's name. */
  internalLinkPathPrefix: string;
  /** Absolute, with a slash at its end. */
  webMailServerApiPrefix: string;
};

/** The core SDK instance of one account, as far as every feature knows it. */
export interface CoreSDK {
  accountId: string;
  accountEndpoint: AccountEndpoint;
}

const { Provider, useValue } = createSeam<CoreSDK>(
  'useCoreSDK must be used within a CoreSDKProvider',
);

export function CoreSDKProvider({
  coreSDK,
  children,
}: {
  coreSDK: CoreSDK | undefined;
  children: ReactNode;
}) {
  return <Provider value={coreSDK}>{children}</Provider>;
}

/** The core SDK instance of the account that is shown here. */
export const useCoreSDK = useValue;

/** Where the service of that account is. */
export const useAccountEndpoint = () => useCoreSDK().accountEndpoint;
