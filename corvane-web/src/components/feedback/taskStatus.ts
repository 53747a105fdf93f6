import type { BasicError } from 'corvane-err-utils';
import type { TFunction } from 'i18next';
import { describeErrorCode } from './ErrorMessage.tsx';

/** The value of a server task that first collects mails and then works on them. */
export interface COTaskValue {
  /** "Done" once the whole task has finished. */
  taskStatus: string;
  taskResult: { phase: 'Init' | 'Collecting' | 'Operating' };
  /** Items of the current phase, when known. */
  total?: number;
  /** Items of the current phase already handled. */
  done?: number;
  error?: BasicError;
}

interface COTaskStatusOptions {
  /** The operation's title. */
  operateDesc: string;
  /** Whether the task works on a given list of ids, so that there is nothing to collect. */
  noCollectionPhase: boolean;
  t: TFunction;
}

/** Makes the function that tells in words how far a task is. */
export function createGetCOTaskStatusFunc({
  operateDesc: actionDesc,
  noCollectionPhase,
  t,
}: COTaskStatusOptions) {
  return ({ taskStatus, taskResult, total, done, error }: COTaskValue): string => {
    if (error) {
      return [
        t('maillist.progress.operation.error', { actionDesc }),
        error.message ?? '',
        describeErrorCode({ code: error.code }, t),
      ].join(' ');
    }
    if (taskStatus === 'Done') return t('maillist.progress.operation.finish', { actionDesc });
    if (noCollectionPhase || taskResult.phase === 'Operating') {
      return t('maillist.progress.operation.process', { actionDesc });
    }
    if (total === undefined && done !== undefined) {
      return t('maillist.progress.operation.collection.sessions', { count: done });
    }
    return t('maillist.progress.operation.collection', { actionDesc });
  };
}

function phasePercent({ taskStatus, total, done }: COTaskValue): number {
  if (taskStatus === 'Done') return 100;
  return total && done !== undefined ? Math.floor((done / total) * 100) : 0;
}

/** Makes the function that returns a task's progress as a whole number from 0 to 100. */
export function createGetCOTaskProgressPercentFunc({ noCollectionPhase = false } = {}) {
  return (task: COTaskValue): number => {
    switch (task.taskResult.phase) {
      case 'Init':
        return 0;
      case 'Collecting':
        return noCollectionPhase ? 0 : Math.floor(phasePercent(task) * 0.2);
      default:
        return noCollectionPhase ? phasePercent(task) : Math.floor(phasePercent(task) * 0.8) + 20;
    }
  };
}
