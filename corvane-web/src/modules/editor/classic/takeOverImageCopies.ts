import { type BasicError, err, GlobalErrCode } from 'corvane-err-utils';
import { getPlainTextOfCopy } from 'editor-content';
import { type Editor, type EditorRange, removeEditingMarks } from 'webmail-ravelin/editor';
import { cloneSelected } from '#web/utils/copySelection.ts';
import type { CopyAction } from '../clipboard/copyEditorImages.ts';
import type { PureEditorProps } from './pureEditorProps.ts';

/** A detached copy of the selection, without what is only there while the text is edited. */
function cloneSelection({ range, editor }: { range: EditorRange; editor: Editor }): HTMLElement {
  const holder = cloneSelected(range.toNative(), editor.getBody());
  holder.innerHTML = removeEditingMarks(holder.innerHTML);
  return holder;
}

/**
 * Copies selections that have pictures with the pictures as data, since nobody else could load them.
 * A cut deletes only after the clipboard has them.
 */
export function takeOverImageCopies(editor: Editor, getProps: () => PureEditorProps) {
  const doc = editor.getDoc();
  let generation = 0;
  let pendingCut: Promise<boolean> | undefined;

  const readContent = () => editor.getContent({ outputCleanup: false });
  const readAddress = () => JSON.stringify(editor.selection.getRange().createAddress(false, true));

  async function copy(selection: HTMLElement, action: CopyAction): Promise<boolean> {
    // Unlike that of the elements, this text has the line breaks that a reader sees.
    const text = editor.selection.getNative()?.toString() ?? '';
    const { copyEditorImages, onImageCopyError } = getProps();
    const started = { generation, content: readContent(), address: readAddress() };
    const isCurrent = () =>
      !editor.objectDisposed &&
      generation === started.generation &&
      (action === 'copy' ||
        (editor.isContentEditable() &&
          readContent() === started.content &&
          readAddress() === started.address));
    const fail = (error: BasicError) => {
      onImageCopyError?.(error, action);
      return false;
    };

    const written = await copyEditorImages?.({
      selection,
      root: editor.getBody(),
      text: getPlainTextOfCopy(selection.innerHTML) ?? text,
      action,
      isCurrent,
      writeSync: () => false,
    });
    if (written?.isErr()) {
      const isSuperseded = written.value.code === GlobalErrCode.EDITOR_COPY_SUPERSEDED;
      return isSuperseded && action === 'copy' ? false : fail(written.value);
    }
    if (action === 'copy') return true;
    if (!isCurrent()) {
      const reason = 'The text was changed during a cut';
      return fail(err({ code: GlobalErrCode.EDITOR_COPY_SUPERSEDED, reason }).value);
    }
    editor.execCommand('addundo', {});
    doc.execCommand('delete');
    return true;
  }

  function onCopyOrCut(event: ClipboardEvent): void {
    generation += 1;
    if (event.defaultPrevented || !getProps().copyEditorImages) return;
    const range = editor.selection.getRange();
    if (range.collapsed || !editor.getBody().querySelector('img')) return;
    const selection = cloneSelection({ range, editor });
    if (!selection.querySelector('img')) return;
    event.preventDefault();
    if (event.type === 'copy') {
      void copy(selection, 'copy');
      return;
    }
    const cut = copy(selection, 'cut').finally(() => {
      if (pendingCut === cut) pendingCut = undefined;
    });
    pendingCut = cut;
  }

  // An edit that is undone again changes the user's mind, too.
  doc.addEventListener('input', () => {
    generation += 1;
  });
  doc.addEventListener('copy', onCopyOrCut);
  doc.addEventListener('cut', onCopyOrCut);

  return {
    /** Resolves to whether the text can be sent: false after a cut that the user has to look at. */
    waitForPendingCut: async () => (await pendingCut) ?? true,
  };
}
