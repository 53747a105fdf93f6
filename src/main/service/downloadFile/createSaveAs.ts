import { dirname } from 'node:path';
import { type EitherResult, err, isDiskFull } from 'corvane-err-utils';
import type { TFunction } from 'i18next';
import type { DesktopHost } from '../../host/index.ts';
import { checkDirExists } from '../../utils/fileOperations/index.ts';
import type { QuitGuard } from '../../window/createQuitGuard.ts';
import {
  createSelectSavePathAndSaveReadableStream,
  type SaveAsResult,
  type StreamSaver,
} from './savers.ts';
import { showSaveDialog } from './showSaveDialog.ts';
import type { StreamWriter } from './writeStreamToFile.ts';

/** What the system says of a folder, or of a name that its file system doesn't take. */
const refusals: readonly unknown[] = ['EACCES', 'EPERM', 'EROFS', 'EINVAL', 'EFBIG'];

/** A network share that is out of reach responds after minutes. */
const longestCheckMs = 1000;

/** Saves files where the user chooses. The dialog starts in the folder of the latest one. */
export function createSaveAs({
  dialogs,
  downloadsPath,
  quitGuard,
  write,
  t,
}: {
  dialogs: Pick<DesktopHost['dialogs'], 'showSaveDialog'>;
  downloadsPath: string;
  quitGuard: Pick<QuitGuard, 'trackWork'>;
  write: StreamWriter;
  t: TFunction;
}): StreamSaver<SaveAsResult> {
  let latestFolder = downloadsPath;

  async function selectPath(defaultFilename: string) {
    const timeout = Promise.withResolvers<undefined>();
    const timer = setTimeout(timeout.resolve, longestCheckMs, undefined);
    const exists = await Promise.race([checkDirExists(latestFolder), timeout.promise]);
    clearTimeout(timer);
    if (!exists) latestFolder = downloadsPath;
    const directory = exists?.isOk() && exists.value ? latestFolder : downloadsPath;
    const title = t('desktop.download.saveAs');
    return showSaveDialog(dialogs, { title, directory, defaultFilename }, t);
  }
  const save = createSelectSavePathAndSaveReadableStream(selectPath, write, quitGuard.trackWork);

  return async (source) => {
    const saved = explainFullDisk(await save(source), t);
    if (saved.isOk()) {
      latestFolder = dirname(saved.value.downloadedFilePath);
      return saved;
    }
    const { cause } = saved.value;
    const isRefused = cause instanceof Error && 'code' in cause && refusals.includes(cause.code);
    return isRefused ? err({ ...saved.value, message: t('desktop.download.refused') }) : saved;
  };
}

/** Tells the user what they can do about it: the code alone reads like a fault of the service. */
export function explainFullDisk<Value>(
  saved: EitherResult<Value>,
  t: TFunction,
): EitherResult<Value> {
  if (saved.isOk() || !isDiskFull(saved.value)) return saved;
  return err({ ...saved.value, message: t('desktop.download.diskFull') });
}
