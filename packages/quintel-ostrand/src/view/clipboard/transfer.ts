import { isFileMimeType } from 'clipboard-manager';
import type { ClipboardTransfer, EditorClipboardEvent, PasteEvent } from '../../engine/index.ts';
import { DATA_CLIPBORAD_OSTRAND } from '../../model/serializers/clipboardTree.ts';
import { readClipboardDataFromHtml } from './privateItems.ts';

/** What the editor puts on the clipboard. */
export const MIME_TYPES = {
  /** The copied part of the document. */
  FRAGMENT: 'application/x-ostrand-fragment',
  HTML: 'text/html',
  TEXT: 'text/plain',
  /** With any value, the copy doesn't reach the system's clipboard. */
  ENCRYPTION: 'application/x-ostrand-encryption',
  /** The key of the document that the copy comes from. */
  DOCKEY: 'application/x-ostrand-dockey',
} as const;

/** Marks HTML that an editor of this library has copied. */
export const CLIPBOARD_IDENTIFIER = DATA_CLIPBORAD_OSTRAND;

interface TransferItem {
  kind: 'string';
  type: string;
}

/** A data transfer that the library can create and fill. */
export class CustomDataTransfer implements ClipboardTransfer {
  readonly data = new Map<string, unknown>([
    ['dragX', ''],
    ['dragY', ''],
  ]);
  readonly types: string[] = [];
  readonly items: TransferItem[] = [];
  readonly files: File[] = [];
  dropEffect = 'none';
  effectAllowed = 'all';
  img: unknown = '';
  xOffset = 0;
  yOffset = 0;
  insertMode: string | undefined;

  getData(type: string): unknown {
    return this.data.get(type);
  }

  setData(type: string, data: string | File): ClipboardTransfer {
    const isFile = data instanceof File && isFileMimeType(type);
    if (!this.items.some((item) => item.type === type)) this.items.push({ kind: 'string', type });
    this.data.set(type, isFile ? '' : data);
    if (isFile) this.files.push(data);
    const listed = isFile ? 'Files' : type;
    if (!this.types.includes(listed)) this.types.push(listed);
    return this;
  }

  clearData(type?: string): void {
    if (type === undefined) {
      this.data.clear();
      this.items.length = 0;
      this.types.length = 0;
      return;
    }
    this.data.delete(type);
    const keep = <Entry>(list: Entry[], isKept: (entry: Entry) => boolean) =>
      void list.splice(0, list.length, ...list.filter(isKept));
    keep(this.items, (item) => item.type !== type);
    keep(this.types, (each) => each !== type);
  }

  setDragImage(img: unknown, xOffset: number, yOffset: number): void {
    Object.assign(this, { img, xOffset, yOffset });
  }

  setInsertMode(mode: string): void {
    this.insertMode = mode;
  }
}

/** The texts of a clipboard. Files stay where they are: they may be large. */
export class OstrandDataTransfer extends CustomDataTransfer {
  static create(clipboardData?: PasteEvent['clipboardData']): OstrandDataTransfer {
    const transfer = new OstrandDataTransfer();
    for (const type of Object.values(MIME_TYPES)) {
      if (!clipboardData?.types.includes(type)) continue;
      const data = clipboardData.getData(type);
      if (typeof data === 'string') transfer.setData(type, data);
    }
    return transfer;
  }

  /** Returns a view for further calls. What is cleared through it is cleared whole. */
  override setData(type: string, data: string | File): ClipboardTransfer {
    super.setData(type, data);
    return Object.create(this, { clearData: { value: () => this.clearData() } });
  }
}

interface EventOptions {
  nativeEvent?: EditorClipboardEvent['nativeEvent'];
  clipboardData?: PasteEvent['clipboardData'];
}

export class OstrandClipboardEvent extends CustomEvent<null> implements EditorClipboardEvent {
  readonly nativeEvent: EditorClipboardEvent['nativeEvent'];
  clipboardData: ClipboardTransfer | null = null;

  constructor(type: string, { nativeEvent, clipboardData }: EventOptions = {}) {
    super(type, { cancelable: true });
    this.nativeEvent = nativeEvent;
    if (clipboardData) this.clipboardData = OstrandDataTransfer.create(clipboardData);
  }

  setClipboardData(transfer: ClipboardTransfer): this {
    this.clipboardData = transfer;
    return this;
  }
}

/** Stands in for the page's own event, whose data can't be read any more after the event. */
export class PasteInputEvent extends Event {
  clipboardData: DataTransfer | CustomDataTransfer | null = null;

  constructor(options: EventInit = {}) {
    super('paste', { cancelable: true, ...options });
  }
}

/** Copies the texts of a paste into an event of their own. Returns null for pasted files. */
export function createPasteInputEvent(clipboardData: DataTransfer): PasteInputEvent | null {
  const { types } = clipboardData;
  const isOwn = () =>
    types.includes(MIME_TYPES.FRAGMENT) ||
    clipboardData.getData(MIME_TYPES.HTML).includes(CLIPBOARD_IDENTIFIER);
  // Each reading of a long text copies it from another process.
  if (types.includes('Files') && !isOwn()) return null;
  const event = new PasteInputEvent();
  const copy = createTransfer();
  for (const type of types) if (type !== 'Files') copy.setData(type, clipboardData.getData(type));
  event.clipboardData = copy;
  return event;
}

function createTransfer(): DataTransfer | CustomDataTransfer {
  try {
    return new DataTransfer();
  } catch {
    return new CustomDataTransfer();
  }
}

/** The event that plug-ins get for a paste. Some systems keep the editor's data only in the HTML. */
export function createOstrandPasteEvent({
  clipboardData,
  nativeEvent,
}: PasteEvent): OstrandClipboardEvent {
  const transfer = OstrandDataTransfer.create(clipboardData);
  const { types } = transfer;
  if (!types.includes(MIME_TYPES.FRAGMENT) && types.includes(MIME_TYPES.HTML)) {
    const html = String(transfer.getData(MIME_TYPES.HTML));
    for (const [type, data] of readClipboardDataFromHtml(html)) transfer.setData(type, data);
  }
  return new OstrandClipboardEvent('ostrandPaste', { nativeEvent }).setClipboardData(transfer);
}
