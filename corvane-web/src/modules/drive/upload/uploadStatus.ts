import type { DriveUploadTaskInfo } from 'corvane-core-sdk';
import type { ParseKeys } from 'i18next';
import { uploadFailureKey } from '#web/service/attachmentAccess/uploadFailureKey.ts';

export type UploadStatus =
  | { status: 'success' | 'waiting' }
  /** `percent` runs from 0 to 1. */
  | { status: 'progress'; percent: number; speedBpms: number; isConnectionLost: boolean }
  /** `reasonKey` is what the user can do something about, in plain words. */
  | { status: 'error'; errorMessage: string; reasonKey: ParseKeys | undefined };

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
      return {
        status: 'error',
        errorMessage: `${failureText}(${error?.code ?? ''})`,
        reasonKey: error && uploadFailureKey(error),
      };
  }
}

export const isUnfinished = ({ status }: DriveUploadTaskInfo) =>
  status === 'IN_QUEUE' || status === 'IN_PROGRESS';
