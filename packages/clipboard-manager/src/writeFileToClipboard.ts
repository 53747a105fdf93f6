import { IS_SAFARI } from './environment.ts';
import { type ClipboardContents, isFileMimeType, MIME_TYPES } from './types.ts';

/** Most copies have no picture, and don't load the code for one. */
async function toPng(data: string | Blob): Promise<Blob> {
  const { fileDataToBlob } = await import('./images.ts');
  return fileDataToBlob(data);
}

/** Prepares what one clipboard item holds. Pictures may still be loading. */
export function syncClipboardDataToBlob(
  contents: ClipboardContents,
): Record<string, Blob | Promise<Blob>> {
  const prepared: Record<string, Blob | Promise<Blob>> = {};
  for (const [type, content] of Object.entries(contents)) {
    if (isFileMimeType(type)) prepared['image/png'] = toPng(content);
    else if (type === MIME_TYPES.HTML || type === MIME_TYPES.TEXT) {
      prepared[type] = new Blob([content], { type });
    } else {
      console.warn(`The clipboard takes one item, which can't hold ${type}.`);
    }
  }
  return prepared;
}

export async function asyncClipboardDataToBlob(
  contents: ClipboardContents,
): Promise<Record<string, Blob>> {
  const entries = Object.entries(syncClipboardDataToBlob(contents));
  return Object.fromEntries(
    await Promise.all(entries.map(async ([type, blob]) => [type, await blob] as const)),
  );
}

/** Whether the page can write pictures. */
export const isSupportWriteFile = (): boolean =>
  typeof globalThis.navigator?.clipboard?.write === 'function' &&
  typeof globalThis.ClipboardItem === 'function';

export async function writeFileToClipboard(contents: ClipboardContents): Promise<void> {
  if (!isSupportWriteFile()) {
    throw new Error('The browser does not support writing to the clipboard asynchronously.');
  }
  // Safari only allows it at once; others take no contents that are still loading.
  const prepared = IS_SAFARI
    ? syncClipboardDataToBlob(contents)
    : await asyncClipboardDataToBlob(contents);
  await navigator.clipboard.write([new ClipboardItem(prepared)]);
}
