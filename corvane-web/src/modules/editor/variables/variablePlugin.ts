/*
 * Keeps the variables of the body wrapped while it is edited. Newly set content is scanned at
 * once, whereas typing and other edits restart one shared timer, so a burst of them ends in a
 * single scan. The scan changes the model and then reports the names if they differ from the last
 * report. It needs the editor that `initialize` stores, so it does nothing before that or after
 * `dispose`.
 */
import { ChangeSource } from 'roosterjs-content-model-dom';
import type { EditorPlugin, IEditor } from 'roosterjs-content-model-types';
import { type CompositionTracker, trackComposition } from '../core/composition.ts';
import { displayOnlyChangeSource } from '../core/editorContext.ts';
import { isCaretInsideVariablePattern } from './variableCaret.ts';
import { scanAndWrapVariablesInModel, unwrapVariables } from './variableEntities.ts';

/** Present while the mail is written for a mail merge. */
export interface VariableContext {
  /** The fields of the merge data. */
  names?: readonly string[];
  /** Receives every variable name that the body uses, known or not, whenever they change. */
  onDetect?: (names: string[]) => void;
}

const scanDelayMs = 300;

export function createVariablePlugin(getContext: () => VariableContext | undefined) {
  let current: { editor: IEditor; composition: CompositionTracker } | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  // The names from the last completed scan as JSON, so that lists compare by content; undefined if
  // that scan had no context.
  let reported: string | undefined;

  function scan() {
    clearTimeout(timer);
    const variables = getContext();
    // Without a context there is only something to do when an earlier one left entities behind.
    if (!current || (!variables && reported === undefined)) return;
    const { editor, composition } = current;
    // Wrapping now would replace the text that the input method or the caret is working in, so the
    // scan is put off.
    if (composition.isComposing() || isCaretInsideVariablePattern(editor)) return scheduleScan();

    let names: string[] = [];
    // The change source is the one that `onPluginEvent` ignores; with another, each wrapping would
    // schedule a further scan.
    editor.formatContentModel(
      (model, context) => {
        const options = { highlightableVariables: variables?.names, doc: editor.getDocument() };
        const { modified, detectedNames } = scanAndWrapVariablesInModel(model, options);
        names = detectedNames;
        // Wrapping changes only the display, so undo must not stop at it.
        context.skipUndoSnapshot = 'SkipAll';
        return modified;
      },
      { apiName: 'wrapVariables', changeSource: displayOnlyChangeSource },
    );
    const previous = reported;
    // Stored before the callback runs, so a scan started from there compares with the new names.
    reported = variables && JSON.stringify(names);
    if (reported !== previous) variables?.onDetect?.(names);
  }

  function scheduleScan() {
    clearTimeout(timer);
    if (getContext()) timer = setTimeout(scan, scanDelayMs);
  }

  const plugin: EditorPlugin = {
    getName: () => 'CorvaneVariables',
    initialize(editor) {
      current = { editor, composition: trackComposition(editor) };
    },
    dispose() {
      clearTimeout(timer);
      current?.composition.dispose();
      current = undefined;
    },
    onPluginEvent(event) {
      switch (event.eventType) {
        case 'extractContentWithDom':
        case 'beforeCutCopy':
          // Works on the clone that is exported or copied; the body in the editor keeps its
          // entities.
          unwrapVariables(event.clonedRoot);
          break;
        case 'input':
        case 'compositionEnd':
          scheduleScan();
          break;
        case 'contentChanged':
          if (event.source === ChangeSource.SetContent) scan();
          else if (event.source !== displayOnlyChangeSource) scheduleScan();
      }
    },
  };
  return { plugin, scan };
}
