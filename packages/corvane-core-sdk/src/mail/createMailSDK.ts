import type { SdkDeps } from '../base/sdkDeps.ts';
import { createComposeSDK } from './compose/createComposeSDK.ts';
import { createMailDetailSDK } from './mailDetail/createMailDetailSDK.ts';
import { createMailListSDK } from './mailList/createMailListSDK.ts';

export function createMailSDK(deps: SdkDeps) {
  return {
    ...createMailDetailSDK(deps),
    ...createComposeSDK(deps),
    ...createMailListSDK(deps),
  };
}

export type MailSDK = ReturnType<typeof createMailSDK>;
