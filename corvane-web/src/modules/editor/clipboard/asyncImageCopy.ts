import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { getPlainTextOfCopy } from 'editor-content';
import { getContentForCopy } from 'roosterjs-content-model-core';
import type { IEditor } from 'roosterjs-content-model-types';
import { captureSelection } from './captureSelection.ts';
import type { CopyAction, CopyEditorImages } from './copyEditorImages.ts';
import {
  cloneTableForClipboard,
  copyTableWithClipboardEvent,
  tableToTabSeparatedText,
} from './tableClipboard.ts';

type CopyResult = EitherResult<undefined>;
type CopyRequest = Omit<Parameters<CopyEditorImages>[0], 'root' | 'isCurrent'> & {
  /** Reads what is selected now. */
  readAgain?: () => CopyRequest | undefined;
};
type Report = (error: BasicError) => void;

// Shared by all editors of a document: any copy or cut supersedes a copy in flight.
const generations = new WeakMap<Document, number>();
// The editors' own replayed events, which must not count as a new copy for any of them.
let committingCut = false;

const superseded = (reason = 'Image cut or copy was superseded') =>
  err({ code: GlobalErrCode.EDITOR_COPY_SUPERSEDED, reason });

function withoutCopyHandler<T>(dispatch: () => T): T {
  committingCut = true;
  try {
    return dispatch();
  } finally {
    committingCut = false;
  }
}

/** Takes over copy and cut of selections with images. A cut deletes only after the write. */
export function createAsyncImageCopy(options: {
  editor: IEditor;
  root: HTMLElement;
  getCopyEditorImages: () => CopyEditorImages | undefined;
  onError: (error: BasicError, action: CopyAction) => void;
  onCut: () => void;
}) {
  const { editor, root, getCopyEditorImages } = options;
  const doc = root.ownerDocument;
  const listening = new AbortController();
  let cutGeneration = 0;
  /** How often the user has pressed a key or a button. */
  let pressCount = 0;
  let pendingCut: { result: Promise<CopyResult>; report: Report } | undefined;

  function advanceGeneration() {
    const generation = (generations.get(doc) ?? 0) + 1;
    generations.set(doc, generation);
    return generation;
  }

  async function run(request: CopyRequest, report: Report): Promise<CopyResult> {
    const copyEditorImages = getCopyEditorImages();
    if (!copyEditorImages) return superseded();
    const isCut = request.action === 'cut';
    const html = root.innerHTML;
    const started = { generation: advanceGeneration(), cutGeneration, pressCount, html };
    const hasSameSelection = captureSelection(editor);
    // Equal HTML is not enough: an edit that was undone must still cancel a delayed cut.
    const isWanted = () =>
      !listening.signal.aborted &&
      root.isConnected &&
      generations.get(doc) === started.generation &&
      (!isCut || cutGeneration === started.cutGeneration);
    const isCurrent = () =>
      isWanted() && root.innerHTML === started.html && (!isCut || hasSameSelection());

    const written = await copyEditorImages({ ...request, root, isCurrent });
    if (!isCurrent()) {
      // The end of its upload renews a picture that has just been pasted, and the selection with it.
      const isUntouched = isWanted() && pressCount === started.pressCount;
      const next = isUntouched ? request.readAgain?.() : undefined;
      return next ? run(next, report) : superseded();
    }
    if (written.isErr()) {
      report(written.value);
      return written;
    }
    if (isCut) {
      // The core deletes the selection; what it writes to this in-memory clipboard is dropped.
      const init = { bubbles: true, cancelable: true, clipboardData: new DataTransfer() };
      withoutCopyHandler(() => root.dispatchEvent(new ClipboardEvent('cut', init)));
      options.onCut();
    }
    return ok();
  }

  function start(request: CopyRequest): Promise<CopyResult> {
    let isReported = false;
    const report: Report = (error) => {
      if (!isReported) options.onError(error, request.action);
      isReported = true;
    };
    const result = run(request, report);
    if (request.action === 'cut') {
      pendingCut = { result, report };
      void result.finally(() => {
        if (pendingCut?.result === result) pendingCut = undefined;
      });
    }
    return result;
  }

  function readSelection(event: ClipboardEvent): CopyRequest | undefined {
    const content = getContentForCopy(editor, false, event);
    if (!content?.htmlContent.querySelector('img')) return undefined;
    return {
      selection: content.htmlContent,
      text: getPlainTextOfCopy(content.htmlContent.innerHTML) ?? content.textContent,
      action: event.type === 'cut' ? 'cut' : 'copy',
      readAgain: () => readSelection(event),
      writeSync(html, text) {
        event.clipboardData?.setData('text/html', html);
        event.clipboardData?.setData('text/plain', text);
        return event.clipboardData !== null;
      },
    };
  }

  function onCopyOrCut(event: ClipboardEvent) {
    if (committingCut || event.defaultPrevented) return;
    advanceGeneration();
    const isInEditor = event.target instanceof Node && root.contains(event.target);
    if (!isInEditor || !getCopyEditorImages() || !root.querySelector('img')) return;
    const request = readSelection(event);
    if (!request) return;

    event.preventDefault();
    event.stopImmediatePropagation();
    void start(request);
  }

  const { signal } = listening;
  for (const type of ['keydown', 'pointerdown'] as const) {
    doc.addEventListener(type, () => void pressCount++, { signal, capture: true });
  }
  for (const type of ['beforeinput', 'input'] as const) {
    root.addEventListener(type, () => void cutGeneration++, { signal });
  }
  doc.addEventListener('copy', onCopyOrCut, { signal, capture: true });
  doc.addEventListener('cut', onCopyOrCut, { signal, capture: true });

  return {
    cancelPendingCut() {
      if (!pendingCut) return;
      cutGeneration++;
      pendingCut.report(superseded('Image cut was explicitly cancelled').value);
    },
    /** An overtaken cut is silent, unless a send waits for it and the user must learn why it stops. */
    async waitForPendingCut(): Promise<CopyResult> {
      const cut = pendingCut;
      const result = (await cut?.result) ?? ok();
      if (result.isErr()) cut?.report(result.value);
      return result;
    },
    copyTable: (table: HTMLTableElement) =>
      start({
        selection: cloneTableForClipboard(editor, table),
        text: tableToTabSeparatedText(table, { trim: false }),
        action: 'copy',
        writeSync: (html, text) =>
          withoutCopyHandler(() => copyTableWithClipboardEvent(doc, html, text)),
      }),
    dispose: () => listening.abort(),
  };
}

export type AsyncImageCopy = ReturnType<typeof createAsyncImageCopy>;
