import { bindDeps } from '../base/bindDeps.ts';
import { keepModel } from '../base/keepModel.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import {
  creatGroupInfoRMAPI,
  GroupListReactiveModel,
  getGroupAdministratorListRM,
  getGroupMemberListRM,
} from './groupModels.ts';
import * as groupOperations from './groupOperations.ts';

/** Groups are the mail groups that users create for themselves, each with a drive. */
export function createGroupSDK(deps: SdkDeps) {
  const { getGroupInfoRM, resetCache } = creatGroupInfoRMAPI(deps);
  return {
    ...bindDeps(deps, { ...groupOperations, getGroupMemberListRM, getGroupAdministratorListRM }),
    getGroupListRM: keepModel(deps, () => new GroupListReactiveModel(deps)),
    getGroupInfoRM,
    dispose: resetCache,
  };
}
