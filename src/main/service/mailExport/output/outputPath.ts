import { randomBytes } from 'node:crypto';
import { basename, dirname, isAbsolute, join, parse } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { dayjs } from 'corvane-utils';
import type { MailExportTask } from '#common/bridge/mailExport.ts';
import {
  lstatPathOrMissing,
  readDirectory,
  unlinkFile,
} from '../../../utils/fileOperations/index.ts';
import { toSafeFileName } from '../../downloadFile/index.ts';

/** At four bytes each, these and all suffixes fit the 255 bytes of a file name. */
const MAXIMUM_NAME_CHARACTERS = 50;
const UNFINISHED_SUFFIX = /\.[0-9a-f]{8}\.partial$/;

type OutputNaming = Pick<MailExportTask, 'storageDirectory' | 'taskName' | 'createdAt'>;

/** Stays inside the directory for any task name, and suits every file system. */
export function resolveMailExportOutputPath({
  storageDirectory,
  taskName,
  createdAt,
}: OutputNaming): EitherResult<string> {
  if (!isAbsolute(storageDirectory) || storageDirectory.includes('\0')) {
    const code = GlobalErrCode.PST_WRITER_INVALID_OUTPUT_PATH;
    return err({ code, reason: 'The storage directory must be an absolute path' });
  }
  // Windows takes "con.x" for a device, and a leading dot hides a file elsewhere.
  const flattened = taskName
    .trim()
    .toWellFormed()
    .replace(/[/\\.]/g, '_');
  const name = [...toSafeFileName(flattened, true)].slice(0, MAXIMUM_NAME_CHARACTERS).join('');
  return ok(join(storageDirectory, `${name}_${dayjs(createdAt).format('YYYYMMDD_HHmmss')}.pst`));
}

/** The first of "name.ext", "name(1).ext", "name(2).ext"… that does not exist. */
export async function chooseUniqueFilePath({
  directory,
  fileName,
}: Record<'directory' | 'fileName', string>): Promise<EitherResult<string>> {
  const { name, ext } = parse(fileName);
  for (let number = 0; ; number++) {
    const path = join(directory, number === 0 ? name + ext : `${name}(${number})${ext}`);
    // A link that points nowhere takes its name, too.
    const entry = await lstatPathOrMissing(path);
    if (entry.isErr()) return entry;
    if (!entry.value) return ok(path);
  }
}

/** Where a file is built: on the target's volume, under a name that no mail program opens. */
export function createUnfinishedPath(targetPath: string): string {
  return `${targetPath}.${randomBytes(4).toString('hex')}.partial`;
}

/** Deletes what a task had written when the application was killed. */
export async function removeUnfinishedOutput(task: OutputNaming): Promise<EitherResult<unknown>> {
  const target = resolveMailExportOutputPath(task);
  if (target.isErr()) return target;
  const directory = dirname(target.value);
  const entries = await readDirectory(directory);
  if (entries.isErr()) return entries;
  const leftover = entries.value.find(
    ({ name }) =>
      UNFINISHED_SUFFIX.test(name) &&
      name.replace(UNFINISHED_SUFFIX, '') === basename(target.value),
  );
  return leftover ? unlinkFile(join(directory, leftover.name)) : ok();
}
