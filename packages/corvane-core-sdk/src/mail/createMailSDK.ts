import type { SdkDeps } from '../base/sdkDeps.ts';
import { createMailDetailSDK } from './mailDetail/createMailDetailSDK.ts';

export function createMailSDK(deps: SdkDeps) {
  return {
    ...createMailDetailSDK(deps),
  };
}

export type MailSDK = ReturnType<typeof createMailSDK>;
