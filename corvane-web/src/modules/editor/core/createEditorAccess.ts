import {
  htmlToContentModel,
  insertHtmlAtCursor,
  setEditorContent,
  withLightColors,
} from 'editor-content';
import type { PluginEvent } from 'roosterjs-content-model-types';
import type { createAsyncImageCopy } from '../clipboard/asyncImageCopy.ts';
import { editImages } from '../images/editImages.ts';
import type { createImageInsertController } from '../images/imageInsertController.ts';
import { exportDisplayedImages, toDisplayHtml } from '../images/imageSources.ts';
import type { EditorInstance, RichEditorHandle } from '../types.ts';
import { noteCaret, readCaretOffset } from './caretOffset.ts';
import { toDefaultSegmentFormat } from './defaultFormat.ts';
import type { EditorContext } from './editorContext.ts';
import type { createExportCache } from './exportCache.ts';
import type { trackFirstWords } from './firstWords.ts';
import type { createSourceMode } from './sourceMode.ts';

/** The most that the clipboard transaction reads of one image. */
const maxImageBytes = 30 * 1024 * 1024;

export function isAcceptedImage(file: File, showError: EditorContext['showError']): boolean {
  if (file.size > maxImageBytes) showError('editor.rooster.image.tooLarge', file.name);
  return file.size <= maxImageBytes;
}

interface EditorParts {
  context: EditorContext;
  source: ReturnType<typeof createSourceMode>;
  exportCache: ReturnType<typeof createExportCache>;
  imageCopy: ReturnType<typeof createAsyncImageCopy>;
  imageInsert: ReturnType<typeof createImageInsertController>;
  firstWords: ReturnType<typeof trackFirstWords>;
  listeners: Set<(event: PluginEvent) => void>;
  /** Runs a write of the host's, which isn't reported back to it as a change. */
  writeForHost: (write: () => void) => void;
  /** Takes the focus before there has been a caret. */
  focusStart: () => void;
}

/** What the page around an editor does with it: `handle` is its owner's, `instance` other features'. */
export function createEditorAccess(parts: EditorParts) {
  const { context, source, exportCache, imageCopy, imageInsert, firstWords } = parts;
  const { listeners, writeForHost, focusStart } = parts;
  const { editor, root, area, uploads, getProps, getView, showError } = context;

  const conversionOf = (html: string) => {
    const props = getProps();
    const format = toDefaultSegmentFormat(props.defaultFontStyle);
    return [toDisplayHtml(html, props), format, props.preservedBlockClassNames] as const;
  };

  /** A user who is typing goes on where they were. */
  function keepCaret(write: () => void, { isInFront = false } = {}): void {
    const selection = editor.hasFocus() ? editor.getDOMSelection() : undefined;
    const findCaret =
      selection?.type === 'range' ? noteCaret(root, selection.range, { isInFront }) : undefined;
    write();
    const range = findCaret?.();
    if (range) editor.setDOMSelection({ type: 'range', range, isReverted: false });
  }

  const handle: RichEditorHandle = {
    getContent: () =>
      editor.isDisposed() ? '' : (source.getText() ?? exportCache.read(getProps())),
    isSourceText: () => source.getText() !== undefined,
    peekContent() {
      if (editor.isDisposed()) return '';
      const toExportSrc = getProps().imageSrcTransformer?.toExportSrc;
      const readPage = () => {
        const html = withLightColors(root.innerHTML);
        return toExportSrc ? exportDisplayedImages(html, toExportSrc) : html;
      };
      return source.getText() ?? readPage();
    },
    setContent(html) {
      if (editor.isDisposed()) return;
      source.dropRawSourceHtml();
      if (getView().source) source.setText(html);
      else writeForHost(() => keepCaret(() => setEditorContent(editor, ...conversionOf(html))));
    },
    insertHtml(html, { keepsCaret = false } = {}) {
      if (editor.isDisposed() || getView().source) return;
      // The first line joins the one of the caret, where the user goes on.
      const content = keepsCaret ? `<div><br></div>${html}` : html;
      const insert = () => insertHtmlAtCursor(editor, root, ...conversionOf(content));
      writeForHost(keepsCaret ? () => keepCaret(insert, { isInFront: true }) : insert);
    },
    markDirty: () => context.markContentChanged({ refreshPlaceholder: true }),
    waitForPendingUploads: uploads.wait,
    waitForPendingImageUpload: uploads.wait,
    waitForComposition: () => context.composition.whenIdle(() => undefined),
    waitForPendingCut: async () => (await imageCopy.waitForPendingCut()).isOk(),
    getRoot: () => root,
    getTextArea: () => (getView().source && area.querySelector('textarea')) || undefined,
    getCaretOffset() {
      const selection =
        getView().source || editor.isDisposed() ? undefined : editor.getDOMSelection();
      return selection?.type === 'range' ? readCaretOffset(root, selection.range) : undefined;
    },
    focus() {
      if (getView().source) area.querySelector('textarea')?.focus();
      else if (editor.isDisposed()) return;
      else if (editor.getDOMSelection()) editor.focus();
      else focusStart();
    },
  };

  const instance: EditorInstance = {
    editor,
    root,
    area,
    getCaret() {
      const selection = editor.isDisposed() ? undefined : editor.getDOMSelection();
      if (selection?.type !== 'range') return undefined;
      const caret = selection.range.cloneRange();
      caret.collapse(false);
      return caret;
    },
    focus: () => editor.focus(),
    appendHtml(html) {
      if (getView().source) return false;
      const { blocks } = htmlToContentModel(...conversionOf(html), true);
      writeForHost(() => editor.formatContentModel((model) => model.blocks.push(...blocks) > 0));
      return true;
    },
    insertHtml(html, range) {
      if (getView().source || editor.isDisposed()) return false;
      editor.focus();
      const before = editor.takeSnapshot();
      const selection = before?.selection;
      if (range) editor.setDOMSelection({ type: 'range', range, isReverted: false });
      insertHtmlAtCursor(editor, root, ...conversionOf(html));
      // Undo returns to where the user was, and doesn't select what was replaced.
      if (before) before.selection = selection;
      return true;
    },
    insertImageFiles(files) {
      if (getView().source) return;
      uploads.add(
        imageInsert.insertFiles(
          files.filter((file) => isAcceptedImage(file, showError)),
          root,
          getProps().uploadImage,
        ),
      );
    },
    insertImage(loadImage) {
      const task = imageInsert.insertImage(root, loadImage);
      uploads.add(task);
      return task;
    },
    updateImages: (matches, update) =>
      context.composition.whenIdle(() =>
        editImages(editor, { apiName: 'updateImages', matches, update }),
      ),
    trackUpload: uploads.add,
    takeFirstWords: firstWords.take,
    addPlugin(plugin) {
      const listener = (event: PluginEvent) => plugin.onPluginEvent?.(event);
      let isAdded = true;
      plugin.initialize(editor);
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
        if (isAdded) plugin.dispose();
        isAdded = false;
      };
    },
  };

  return { handle, instance };
}
