import { join } from 'node:path';
import type { FileFilter, HostDialogs } from '../../host/index.ts';
import { isWindows } from '../../utils/platform.ts';

export interface SaveDialogRequest {
  title: string;
  directory: string;
  defaultFilename?: string;
  filters?: readonly FileFilter[];
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: Windows refuses them in file names.
const illegalOnWindows = /[<>:"/\\|?*\u0000-\u001f]/g;

/** A name chosen by a sender, reduced to one that cannot leave its directory. */
export function toSafeFileName(name: string, forWindows = isWindows): string {
  const lastSegment = (name.split(/[/\\]/).at(-1) ?? '').replaceAll('\0', '_');
  if (lastSegment === '.' || lastSegment === '..') return '';
  return forWindows ? lastSegment.replace(illegalOnWindows, '_') : lastSegment;
}

/** Resolves to the chosen path, or to nothing when the user cancelled. */
export function showSaveDialog(
  dialogs: Pick<HostDialogs, 'showSaveDialog'>,
  { title, directory, defaultFilename = '', filters }: SaveDialogRequest,
  forWindows = isWindows,
): Promise<string | undefined> {
  const name = toSafeFileName(defaultFilename, forWindows);
  return dialogs.showSaveDialog({
    title,
    defaultPath: join(directory, name),
    filters: filters ?? (forWindows ? [filterFor(name)] : undefined),
  });
}

function filterFor(name: string): FileFilter {
  const extension = /\.([^.]+)$/.exec(name)?.[1];
  return extension
    ? { name: `${extension} (*.${extension})`, extensions: [extension] }
    : { name: 'All Files (*.*)', extensions: ['*'] };
}
