import type { BasicError, EitherResult } from 'corvane-err-utils';

const concurrency = 3;

export type ImportEmlFile = (file: File) => Promise<EitherResult<unknown>>;

export interface FileInfo {
  id: string;
  file: File;
}

export type FileImportState = 'waiting' | 'importing' | 'success' | 'failed' | 'canceled';

export interface FileImportStatus {
  id: string;
  name: string;
  status: FileImportState;
  error?: BasicError;
}

export interface ImportFilesTaskOptions {
  files: readonly FileInfo[];
  importEmlFile: ImportEmlFile;
  onFinish: (outcome: { isCanceled: boolean }) => void;
  onStatusChange: () => void;
}

/** Imports a few files at a time, in their order. One that fails doesn't stop the others. */
export function createImportFilesTask(options: ImportFilesTaskOptions) {
  const { files, importEmlFile, onFinish, onStatusChange } = options;
  let list = files.map(({ id, file }): FileImportStatus => {
    return { id, name: file.name, status: 'waiting' };
  });
  let isRunning = false;
  let isCanceled = false;

  function change(
    applies: (entry: FileImportStatus) => boolean,
    status: FileImportState,
    error?: BasicError,
  ) {
    list = list.map((entry) => (applies(entry) ? { ...entry, status, error } : entry));
    onStatusChange();
  }

  async function importWaitingFiles() {
    for (;;) {
      const next = files[list.findIndex(({ status }) => status === 'waiting')];
      if (!next) return;
      const isNext = ({ id }: FileImportStatus) => id === next.id;
      change(isNext, 'importing');
      const result = await importEmlFile(next.file);
      if (result.isOk()) change(isNext, 'success');
      else change(isNext, 'failed', result.value);
    }
  }

  async function start() {
    if (isRunning) return;
    isRunning = true;
    isCanceled = false;
    await Promise.all(Array.from({ length: concurrency }, importWaitingFiles));
    isRunning = false;
    onFinish({ isCanceled });
  }

  return {
    start,
    /** Files that are on their way still arrive, so they keep their true outcome. */
    async cancel() {
      if (!isRunning) return;
      isCanceled = true;
      change(({ status }) => status === 'waiting', 'canceled');
    },
    /** Repeats the failed and the cancelled files. */
    async retry() {
      if (isRunning) return;
      change(({ status }) => status === 'failed' || status === 'canceled', 'waiting');
      await start();
    },
    getTaskList: (): readonly FileImportStatus[] => list,
  };
}

export type ImportFilesTask = ReturnType<typeof createImportFilesTask>;
