import { join } from 'node:path';
import { type EitherResult, ok } from 'corvane-err-utils';
import { toHonestFileName, withoutDirectory } from 'corvane-spec';
import type { TFunction } from 'i18next';
import type { FileFilter, HostDialogs } from '../../host/index.ts';
import { fileDialogFailure } from '../../utils/fileDialogFailure.ts';
import { isWindows } from '../../utils/platform.ts';
import { downloadingSuffix } from './writeStreamToFile.ts';

export interface SaveDialogRequest {
  title: string;
  directory: string;
  defaultFilename?: string;
  filters?: readonly FileFilter[];
}

const illegalOnWindows = /[<>:"/\\|?*]/g;

/** File systems take 255 bytes, which Chinese names that suit Windows can exceed. */
const longestNameBytes = 255 - downloadingSuffix.length;

function shortenFileName(name: string): string {
  if (Buffer.byteLength(name) <= longestNameBytes) return name;
  const extension = /\.[^.]{1,20}$/.exec(name)?.[0] ?? '';
  const kept = Buffer.from(name).subarray(0, longestNameBytes - Buffer.byteLength(extension));
  // A decoder that expects more input leaves out a character that was cut in two.
  return new TextDecoder().decode(kept, { stream: true }) + extension;
}

/** A name chosen by a sender, reduced to one that cannot leave its directory. */
export function toSafeFileName(name: string, forWindows = isWindows): string {
  const safeName = toHonestFileName(withoutDirectory(name))
    .replace(/[\p{Cc}/\\]+/gu, '_')
    // File managers don't show what begins with a dot.
    .replace(/^[.\s]+/, '');
  return shortenFileName(forWindows ? safeName.replace(illegalOnWindows, '_') : safeName);
}

/** Resolves to the chosen path, or to nothing when the user cancelled. */
export async function showSaveDialog(
  dialogs: Pick<HostDialogs, 'showSaveDialog'>,
  { title, directory, defaultFilename = '', filters }: SaveDialogRequest,
  t: TFunction,
  forWindows = isWindows,
): Promise<EitherResult<string | undefined>> {
  const name = toSafeFileName(defaultFilename, forWindows);
  try {
    const path = await dialogs.showSaveDialog({
      title,
      defaultPath: join(directory, name),
      filters: filters ?? (forWindows ? [filterFor(name)] : undefined),
    });
    return ok(path);
  } catch (cause) {
    return fileDialogFailure(cause, t);
  }
}

function filterFor(name: string): FileFilter {
  const extension = /\.([^.]+)$/.exec(name)?.[1];
  return extension
    ? { name: `${extension} (*.${extension})`, extensions: [extension] }
    : { name: 'All Files (*.*)', extensions: ['*'] };
}
