import type { ComposeAttachment } from 'corvane-core-sdk';
import { useEffect, useState } from 'react';

export interface AttachmentReadyTask {
  callback: () => void;
  /** What the window shows while it waits. */
  prompt: string;
  referencedAttachmentCount: number;
  /** Whether the mail then leaves, and so can't be edited until the task is cancelled. */
  isSend: boolean;
}

export const hasUploadEnded = ({ status }: ComposeAttachment) =>
  status === 'SUCCESSFUL' || status === 'FAILED';

/** Runs a task once every upload has ended. Adding or removing an attachment drops the task. */
export function useAttachmentReadyTask(attachments: readonly ComposeAttachment[]) {
  const [task, setTask] = useState<AttachmentReadyTask>();
  const isAttachmentReady = attachments.every(hasUploadEnded);
  const isStale = task?.referencedAttachmentCount !== attachments.length;

  useEffect(() => {
    if (!task || !(isStale || isAttachmentReady)) return;
    setTask(undefined);
    if (!isStale) task.callback();
  }, [task, isStale, isAttachmentReady]);

  return {
    waitForAttachmentReadyTask: task,
    isAttachmentReady,
    setWaitForAttachmentReadyTask: setTask,
  };
}
