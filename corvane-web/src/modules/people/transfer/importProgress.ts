/*
 * Derives the figures and the failure text that the import page and the closing toast share.
 */
import type { ContactImportValue } from 'corvane-core-sdk';
import { mayHaveArrived } from 'corvane-err-utils';

export function getImportProgress(value: ContactImportValue, isComplete: boolean) {
  const { taskResult, total, done = 0 } = value;
  const failedItems = taskResult.operateTaskResult?.failedItems ?? [];
  // Rounds down, so 199 of 200 gives 99 and not 100. A total that is absent or 0 gives 0 instead
  // of a division by zero.
  const partial = total ? Math.floor((done * 100) / total) : 0;
  return {
    failedItems,
    successCount: Math.max(0, done - failedItems.length),
    percent: isComplete ? 100 : partial,
  };
}

/** What to say of a failed import that the service gives no message for. */
export function getImportFailureKey({ taskResult, error }: ContactImportValue) {
  const isInterrupted = taskResult.phase === 'Operating' && error && mayHaveArrived(error);
  return isInterrupted ? 'people.contact.import.interrupted' : 'people.contact.import.failed';
}
