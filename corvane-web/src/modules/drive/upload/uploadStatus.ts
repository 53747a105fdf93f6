import type { DriveUploadTaskInfo } from 'corvane-core-sdk';

export type UploadStatus =
  | { status: 'success' | 'waiting' }
  /** `percent` runs from 0 to 1. */
  | { status: 'progress'; percent: number; speedBpms: number; isConnectionLost: boolean }
  | { status: 'error'; errorMessage: string };

export function toUploadStatus(task: DriveUploadTaskInfo, failureText: string): UploadStatus {
  const { loaded, total, speedBpms, isConnectionLost = false, error } = task;
  switch (task.status) {
    case 'SUCCESSFUL':
      return { status: 'success' };
    case 'IN_QUEUE':
      return { status: 'waiting' };
    case 'IN_PROGRESS':
      return {
        status: 'progress',
        percent: total > 0 ? loaded / total : 0,
        speedBpms,
        isConnectionLost,
      };
    default:
      return { status: 'error', errorMessage: `${failureText}(${error?.code ?? ''})` };
  }
}

export const isUnfinished = ({ status }: DriveUploadTaskInfo) =>
  status === 'IN_QUEUE' || status === 'IN_PROGRESS';
