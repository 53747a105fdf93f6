import type { CoreSdkHostDeps, CoreSdkInstance } from 'corvane-core-sdk';
import type { ReadonlyObservable } from 'corvane-utils';
import type { ReactNode } from 'react';
import type { AccountUiFeatures } from '#common/bridge/globalData.ts';
import type { AttachmentResourceAccessor } from '#web/service/attachmentAccess/index.ts';
import { createRequiredContext } from './createRequiredContext.ts';

export type AccountEndpoint = {
  /** Origin of the account's service, against which every service-relative path is resolved. */
  apiOrigin: string;
  /** Joined as prefix, `/internalLinks/` and the link's name. */
  internalLinkPathPrefix: string;
  /** Absolute, with a slash at its end. */
  webMailServerApiPrefix: string;
};

/** The core SDK instance of one account, with the page's services for that account. */
export interface CoreSDK extends Omit<CoreSdkInstance, 'init'> {
  accountId: string;
  accountEndpoint: AccountEndpoint;
  requestClient: CoreSdkHostDeps['requestClient'];
  accessTokenManager: CoreSdkHostDeps['accessTokenManager'];
  attachmentResourceAccessor: AttachmentResourceAccessor;
  readonly serverAbility: ReturnType<CoreSdkInstance['getServerAbility']>;
  /** What the organisation allows in this account's client. */
  uiFeatures: AccountUiFeatures;
  /** True while the service can't be reached, or the page's refresh loop fails. */
  isSyncFailed: ReadonlyObservable<boolean>;
}

const { Provider, useValue, useOptionalValue } = createRequiredContext<CoreSDK>(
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

/** For what is also shown outside an account. */
export const useOptionalCoreSDK = useOptionalValue;

/** Where the service of that account is. */
export const useAccountEndpoint = () => useCoreSDK().accountEndpoint;
