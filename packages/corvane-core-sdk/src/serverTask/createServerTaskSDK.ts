import { bindDeps } from '../base/bindDeps.ts';
import { keepModel } from '../base/keepModel.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { packageAndDownloadAttachments } from './attachmentPackage.ts';
import { recallMail } from './recallMail.ts';
import { ServerTaskListReactiveModel } from './ServerTaskListReactiveModel.ts';
import { getRecallMailTask } from './ServerTaskReactiveModel.ts';
import { scanMailAttachments } from './scanMailAttachments.ts';

export function createServerTaskSDK(deps: SdkDeps) {
  return {
    getServerTaskListRM: keepModel(deps, () => new ServerTaskListReactiveModel(deps)),
    ...bindDeps(deps, {
      packageAndDownloadAttachments,
      recallMail,
      getRecallMailTask,
      scanMailAttachments,
    }),
  };
}
