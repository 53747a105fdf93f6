import { bindDeps } from '../../base/bindDeps.ts';
import { keepModel } from '../../base/keepModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { clearFolder, removeFolder } from './folderOperations.ts';
import { getImportantMailInfo, updateImportantMailInfo } from './importantMailInfo.ts';
import { NavigationReactiveModel } from './NavigationReactiveModel.ts';
import { changeTagColor, createTag, removeTag, renameTag, updateTag } from './tagOperations.ts';

export function createNavigationSDK(deps: SdkDeps) {
  return {
    getNavigationRM: keepModel(deps, () => new NavigationReactiveModel(deps)),
    ...bindDeps(deps, {
      removeFolder,
      clearFolder,
      createTag,
      renameTag,
      changeTagColor,
      updateTag,
      removeTag,
      getImportantMailInfo,
      updateImportantMailInfo,
    }),
  };
}
