/*
 * Turns the data of a paste or a drop into one plain record: files, HTML, text and, where one can
 * be decoded, a fragment of a document. The HTML is read before the fragment, which may have to be
 * found in an attribute there. One type is then picked for the whole record by priority.
 */
import type { EngineController } from '../../engine/index.ts';
import type { Document } from '../../model/index.ts';
import { decodeFragment } from './fragments.ts';
import { MIME_TYPES } from './transfer.ts';

export type TransferType = 'fragment' | 'files' | 'html' | 'text';

/** What a paste or a drop brings. */
export interface EventTransfer {
  files: readonly File[];
  fragment?: Document | undefined;
  html: string;
  text: string;
  type?: TransferType;
}

interface Transfer {
  getData(type: string): unknown;
  readonly items?: ArrayLike<{ kind: string; getAsFile?: () => File | null }>;
  readonly files?: ArrayLike<File>;
}

export type TransferEvent = { dataTransfer: Transfer | null } | { clipboardData: Transfer | null };

/**
 * getData() may return anything, so whatever isn't a string counts as an empty text.
 */
const readText = (transfer: Transfer, type: string): string => {
  const data = transfer.getData(type);
  return typeof data === 'string' ? data : '';
};

/** Damaged data don't stop a paste: the other flavours remain. */
function tryToDecode(text: string | undefined): Document | undefined {
  if (!text) return undefined;
  try {
    return decodeFragment(text);
  } catch (error) {
    console.warn(error);
    return undefined;
  }
}

/**
 * With biz 'x', the HTML `<p data-x-fragment="abc">` gives 'abc'. The first piece of the split
 * lies before any attribute and is dropped. A value must reach its closing quote without a blank,
 * so a cut-off one is passed over.
 */
function findFragmentInHtml(html: string, biz: string | undefined): string | undefined {
  if (!biz) return undefined;
  const [, ...rests] = html.split(` data-${biz}-fragment="`);
  // An empty attribute may come first.
  return rests.map((rest) => /^[^\s"]+(?=")/.exec(rest)?.[0]).find(Boolean);
}

function readFiles({ items, files }: Transfer): readonly File[] {
  try {
    // A non-empty list of items decides alone: if none of them is a file, the result is empty and
    // `files` isn't asked.
    if (items && items.length > 0) {
      return Array.from(items).flatMap((item) =>
        item.kind === 'file' ? (item.getAsFile?.() ?? []) : [],
      );
    }
  } catch (error) {
    console.warn(error);
  }
  return Array.from(files ?? []);
}

function getTransferType({ fragment, files, html }: EventTransfer): TransferType {
  // The order is the priority. 'text' is also the answer when nothing at all was found.
  if (fragment) return 'fragment';
  if (files.length > 0) return 'files';
  return html === '' ? 'text' : 'html';
}

export function getEventTransfer(
  event: TransferEvent,
  { biz }: Pick<EngineController, 'biz'>,
): EventTransfer {
  const transfer = 'dataTransfer' in event ? event.dataTransfer : event.clipboardData;
  // Without a transfer the record has no type, unlike an empty transfer, which gets 'text'.
  if (!transfer) return { files: [], html: '', text: '' };
  const html = readText(transfer, MIME_TYPES.HTML);
  const found = {
    files: readFiles(transfer),
    fragment:
      tryToDecode(readText(transfer, MIME_TYPES.FRAGMENT)) ??
      tryToDecode(findFragmentInHtml(html, biz)),
    html,
    text: readText(transfer, MIME_TYPES.TEXT),
  };
  return { ...found, type: getTransferType(found) };
}
