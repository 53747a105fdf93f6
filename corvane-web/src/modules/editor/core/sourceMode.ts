import { type EitherResult, err, ok } from 'corvane-err-utils';
import { restoreTableScrollContainers, sanitizeForEditorDisplay } from 'editor-content';
import { ChangeSource, transformColor } from 'roosterjs-content-model-dom';
import { toDisplayHtml } from '../images/imageSources.ts';
import type { SourceContentPreparation } from '../types.ts';
import { noteCaret } from './caretOffset.ts';
import type { EditorContext } from './editorContext.ts';
import { exportBody } from './exportCache.ts';

/** Shows the body as HTML. What the user writes there is the body, verbatim, until the next edit. */
export function createSourceMode(context: EditorContext) {
  const { editor, root } = context;
  let rawSourceHtml: string | undefined;
  /** The body when the source view opened. */
  let shownHtml: string | undefined;
  let preparation: AbortController | undefined;
  let isWritingBack = false;

  function readSnapshot(): string {
    shownHtml = rawSourceHtml ?? exportBody(editor, context.getProps());
    return shownHtml;
  }

  function cancelPreparation() {
    preparation?.abort();
    preparation = undefined;
  }

  async function prepare(
    hook: SourceContentPreparation | undefined,
    signal: AbortSignal,
  ): Promise<EitherResult<string>> {
    try {
      await hook?.beforeRead?.();
      await context.uploads.wait();
      if (signal.aborted) return ok('');
      const html = readSnapshot();
      return hook ? await hook.prepare(html, signal) : ok(html);
    } catch (cause) {
      const reason = 'Source content preparation rejected unexpectedly.';
      return err({ code: 'source-content-preparation-failed', reason, cause });
    }
  }

  async function enter() {
    shownHtml = undefined;
    const hook = context.getProps().sourceContentPreparation;
    // The source text would keep the preview of a picture that is still uploading, and send it.
    if (!hook && !context.uploads.isPending())
      return context.updateView({ source: { text: readSnapshot() } });

    const controller = new AbortController();
    preparation = controller;
    context.updateView({ source: { text: '', isPreparing: true } });
    const prepared = await prepare(hook, controller.signal);
    if (preparation !== controller) return;
    preparation = undefined;
    if (prepared.isErr()) context.showError('editor.rooster.source.prepareFailed');
    context.updateView({ source: prepared.isOk() ? { text: prepared.value } : undefined });
  }

  function writeBack(text: string) {
    editor.takeSnapshot();
    const selection = editor.getDOMSelection();
    const findCaret = selection?.type === 'range' ? noteCaret(root, selection.range) : undefined;
    editor.setDOMSelection(null);
    root.innerHTML = sanitizeForEditorDisplay(toDisplayHtml(text, context.getProps()));
    restoreTableScrollContainers(root);
    if (editor.isDarkMode()) {
      transformColor(root, false, 'lightToDark', editor.getColorManager(), { tableBorders: true });
    }
    rawSourceHtml = text;
    const range = findCaret?.();
    if (range) editor.setDOMSelection({ type: 'range', range, isReverted: false });
    editor.takeSnapshot();
    isWritingBack = true;
    try {
      editor.triggerEvent(
        'contentChanged',
        { source: ChangeSource.SetContent, skipUndo: true },
        true,
      );
    } finally {
      isWritingBack = false;
    }
    context.markContentChanged({
      refreshPlaceholder: true,
      keepRawSourceHtml: true,
      notifyChange: true,
    });
    context.updateFormatState();
  }

  context.signal.addEventListener('abort', cancelPreparation);

  return {
    enter,
    leave() {
      const { source } = context.getView();
      cancelPreparation();
      // During a preparation the rich body was never replaced, and uploads went on writing to it.
      // Who only looks at the source finds the caret and the undo steps as they were.
      if (source && !source.isPreparing && source.text !== shownHtml) writeBack(source.text);
      context.updateView({ source: undefined });
    },
    setText(text: string) {
      cancelPreparation();
      context.updateView({ source: { text } });
    },
    /** The body while it is defined by source text. The empty text of a preparation never is. */
    getText() {
      const { source } = context.getView();
      return source && !source.isPreparing ? source.text : rawSourceHtml;
    },
    dropRawSourceHtml() {
      if (!isWritingBack) rawSourceHtml = undefined;
    },
  };
}
