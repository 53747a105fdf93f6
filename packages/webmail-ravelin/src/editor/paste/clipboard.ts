import { isFromIWork } from '../table/contentOperations.ts';

type ClipboardContent = Pick<DataTransfer, 'types' | 'getData' | 'items'>;

/** What there is to paste. Of the ways in which the clipboard has it, only the best one is set. */
export interface PasteSource {
  html?: string;
  text?: string;
  /** With HTML, these and the rich text are only for pictures that the HTML can't load. */
  files: File[];
  rtf?: string;
}

export function readPasteSource(data: ClipboardContent, isAlwaysPlain: boolean): PasteSource {
  const html = getClipboardDataByType(data, 'text/html');
  const text = getClipboardDataByType(data, 'text/plain');
  const files = getClipboardImageItems(data)?.flatMap((item) => item.getAsFile() ?? []) ?? [];
  if (text && isAlwaysPlain) return { text, files: [] };
  if (html && !(files.length > 0 && isLocalPicture(html))) {
    return { html, text, files, rtf: getClipboardDataByType(data, 'text/rtf') };
  }
  // Beside a text, iWork puts a picture of it.
  if (files.length > 0 && !(text && isFromIWork(data))) return { files };
  return { text, files: [] };
}

/** Nothing if the clipboard doesn't have the type, and an empty text if that has no data. */
export function getClipboardDataByType(
  data: ClipboardContent | null | undefined,
  type: string,
): string | undefined {
  return data?.types.includes(type) ? data.getData(type) : undefined;
}

/**
 * The pictures of the clipboard that are files. Office also puts its pictures there as SVG texts,
 * which don't count: each picture is pasted once.
 */
export function getClipboardImageItems(
  data: ClipboardContent | null | undefined,
): DataTransferItem[] | undefined {
  if (!data?.items) return undefined;
  return [...data.items].filter(
    ({ kind, type }) => kind === 'file' && type.toLowerCase().startsWith('image/'),
  );
}

/** Whether the HTML is one picture that recipients couldn't load. */
function isLocalPicture(html: string): boolean {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const images = body.querySelectorAll('img');
  const src = images[0]?.getAttribute('src') ?? '';
  return images.length === 1 && !body.textContent?.trim() && !/^(?:https?|data):/i.test(src);
}
