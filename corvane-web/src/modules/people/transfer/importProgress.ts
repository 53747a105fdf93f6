import type { ContactImportValue } from 'corvane-core-sdk';

export function getImportProgress(value: ContactImportValue, isComplete: boolean) {
  const { taskResult, total, done = 0 } = value;
  const failedItems = taskResult.operateTaskResult?.failedItems ?? [];
  const partial = total ? Math.floor((done * 100) / total) : 0;
  return {
    failedItems,
    successCount: Math.max(0, done - failedItems.length),
    percent: isComplete ? 100 : partial,
  };
}
