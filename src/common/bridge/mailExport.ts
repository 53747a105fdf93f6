import type { BasicError, SerializedResult } from 'corvane-err-utils';

export type MailExportSource =
  { type: 'account' } | { type: 'folder'; folderId: string; folderName: string };

export interface MailExportRequest {
  taskName: string;
  email: string;
  source: MailExportSource;
  /** Mail before this time is exported. */
  endTimeExclusive: number;
  /** Also exports mail dated in the future, because the clock of its sender was wrong. */
  includesFutureMail?: boolean;
  storageDirectory: string;
}

export type MailExportTaskStatus =
  | 'collecting'
  | 'exporting'
  /** A mail failed before it was written, and the export waits for the user. */
  | 'paused'
  | 'completed'
  | 'cancelled'
  | 'failed';

export interface MailExportTask extends Omit<MailExportRequest, 'email'> {
  taskId: string;
  createdAt: number;
  accountEmail: string;
  status: MailExportTaskStatus;
  progress: { percent: number };
  /** Why the task failed, or that a completed one left mail out. */
  error?: Pick<BasicError, 'code' | 'reason'>;
  /** The mails in the file. */
  completedMailCount?: number;
  /** The mails that are missing from the file because they can't be exported. */
  skippedMailCount?: number;
  /** The subjects of some of them, where they are known. */
  skippedSubjects?: string[];
  pause?: { pauseId: string; subject?: string };
}

/** A task that won't go on without the user. */
export interface StoppedMailExport {
  taskName: string;
  status: 'paused' | 'failed';
}

export function isActiveMailExportTask({ status }: Pick<MailExportTask, 'status'>): boolean {
  return status === 'collecting' || status === 'exporting' || status === 'paused';
}

/** Exports mail to PST files, one task at a time. Pages poll for the progress. */
export interface MailExportContract {
  methods: {
    /** Shows the system's folder dialog; absent when the user cancels it. */
    selectStorageDirectory(options: {
      defaultDirectory?: string;
    }): SerializedResult<string | undefined>;
    createAndStartExport(request: MailExportRequest): SerializedResult<{ taskId: string }>;
    /** Resolves once the task has ended and its unfinished file is deleted. */
    cancelExportTask(task: { taskId: string }): SerializedResult<undefined>;
    resumeExportTask(task: { taskId: string; pauseId: string }): SerializedResult<undefined>;
    /** Removes a finished task from the history and keeps its file. */
    deleteExportTask(task: { taskId: string }): SerializedResult<undefined>;
    getExportTasks(options: Record<string, never>): SerializedResult<MailExportTask[]>;
  };
  events: {
    stopped: [task: StoppedMailExport];
    /** The user has continued or cancelled the paused task. */
    pauseEnded: [];
  };
}
