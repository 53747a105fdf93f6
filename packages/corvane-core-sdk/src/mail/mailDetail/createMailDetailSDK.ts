import { bindDeps } from '../../base/bindDeps.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getMailDetailAsync } from './getMailDetailAsync.ts';

export function createMailDetailSDK(deps: SdkDeps) {
  return bindDeps(deps, { getMailDetailAsync });
}
