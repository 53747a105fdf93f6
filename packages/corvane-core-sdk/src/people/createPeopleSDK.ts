import type { SdkDeps } from '../base/sdkDeps.ts';
import { createDisplayInfoCache } from './displayInfo.ts';

export function createPeopleSDK(deps: SdkDeps) {
  return { ...createDisplayInfoCache(deps) };
}
