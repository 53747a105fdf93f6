import { bindDeps } from '../base/bindDeps.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { createDisplayInfoCache } from './displayInfo.ts';
import { getMailGroupInfo } from './mailGroups/getMailGroupInfo.ts';
import { getMailGroupMembers } from './mailGroups/getMailGroupMembers.ts';
import * as recipientLookups from './recipients/recipientLookups.ts';

export function createPeopleSDK(deps: SdkDeps) {
  return {
    ...createDisplayInfoCache(deps),
    ...bindDeps(deps, { ...recipientLookups, getMailGroupInfo, getMailGroupMembers }),
  };
}
