import { bindDeps } from '../../base/bindDeps.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import * as batch from './batch/batchTasks.ts';
import { listSharedMailIds } from './conversationMails.ts';
import * as copying from './copyOperations.ts';
import * as marking from './markOperations.ts';
import * as moving from './moveOperations.ts';

export function createMailActionsSDK(deps: SdkDeps) {
  const { createMailActionTaskExecutor, ...batchTasks } = batch;
  return {
    createMailActionTaskExecutor,
    ...bindDeps(deps, { ...moving, ...marking, ...copying, ...batchTasks, listSharedMailIds }),
  };
}
