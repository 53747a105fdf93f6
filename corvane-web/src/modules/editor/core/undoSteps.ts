import { recheckSpelling } from 'corvane-utils/dom';
import { redo, undo } from 'roosterjs-content-model-core';
import { ChangeSource, isCursorMovingKey } from 'roosterjs-content-model-dom';
import type {
  CoreApiMap,
  DOMSelection,
  EditorPlugin,
  IEditor,
  Snapshot,
  SnapshotSelection,
  Snapshots,
  SnapshotsManager,
} from 'roosterjs-content-model-types';
import { isText } from './nodeTypes.ts';

/** How many characters of HTML all undo steps may have. */
const maxSize = 10_000_000;

const modifierKeys = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta']);

/**
 * The steps of the browser's own history, which its menu offers. It has one for all fields: from the
 * subject of a mail, it would take back the text.
 */
const historySteps: Partial<Record<string, (editor: IEditor) => void>> = {
  historyUndo: undo,
  historyRedo: redo,
};

interface Caret {
  node: Node;
  offset: number;
}

const readCaret = (selection: DOMSelection | null): Caret | undefined =>
  selection?.type === 'range'
    ? { node: selection.range.startContainer, offset: selection.range.startOffset }
    : undefined;

/** Between removing selected text and typing the first letter, the core selects a character of its own. */
function isReplacing(selection: DOMSelection | null): boolean {
  if (selection?.type !== 'range') return false;
  const { endContainer, endOffset } = selection.range;
  const isMarked = isText(endContainer) && endContainer.data[endOffset - 1] === '\u200b';
  return isMarked && selection.range.toString() === '\u200b';
}

/**
 * Undo returns the caret to where the undone edit began, and redo to where it ended. The core keeps
 * one selection for each step, from before the click that led to the next edit.
 */
export function createUndoSteps() {
  const snapshots: Snapshots = {
    snapshots: [],
    totalSize: 0,
    currentIndex: -1,
    autoCompleteIndex: -1,
    maxSize,
    onChanged(type) {
      if (type === 'move') isRedo = snapshots.currentIndex > index;
      index = snapshots.currentIndex;
    },
  };
  let index = -1;
  let isRedo = false;
  let caretOfStep: Caret | undefined;
  const selectionsAfterEdit = new WeakMap<Snapshot, SnapshotSelection>();
  const getCurrent = () => snapshots.snapshots[snapshots.currentIndex];

  const coreApiOverride: Partial<CoreApiMap> = {
    addUndoSnapshot(core, ...options) {
      if (isReplacing(core.api.getDOMSelection(core))) return null;
      const taken = core.originalApi.addUndoSnapshot(core, ...options);
      caretOfStep = readCaret(core.api.getDOMSelection(core));
      const current = getCurrent();
      if (!taken || !current || current === taken || current.html !== taken.html) return taken;
      if (current.selection && !selectionsAfterEdit.has(current)) {
        selectionsAfterEdit.set(current, current.selection);
      }
      current.selection = taken.selection;
      return current;
    },
    restoreUndoSnapshot(core, snapshot) {
      const selection = isRedo ? selectionsAfterEdit.get(snapshot) : undefined;
      core.originalApi.restoreUndoSnapshot(core, selection ? { ...snapshot, selection } : snapshot);
      recheckSpelling(core.physicalRoot);
    },
  };

  function createPlugin(): EditorPlugin {
    let detach: (() => void) | undefined;
    let manager: SnapshotsManager;
    return {
      getName: () => 'CorvaneUndoSteps',
      initialize(editor) {
        manager = editor.getSnapshotsManager();
        function noteCaret() {
          if (manager.hasNewContent) return;
          const caret = readCaret(editor.getDOMSelection());
          const isKnown =
            caret?.node === caretOfStep?.node && caret?.offset === caretOfStep?.offset;
          if (!isKnown) editor.takeSnapshot();
        }
        detach = editor.attachDomEvent({
          keydown: {
            capture: true,
            beforeDispatch(event) {
              if (!(event instanceof KeyboardEvent) || event.isComposing) return;
              if (event.ctrlKey || event.metaKey || modifierKeys.has(event.key)) return;
              // The core knows no other key that leads elsewhere, as Tab does in a table.
              if (event.key === 'Tab' && manager.hasNewContent) editor.takeSnapshot();
              if (!isCursorMovingKey(event)) noteCaret();
            },
          },
          mousedown: {
            capture: true,
            beforeDispatch() {
              // Redo returns to where the user has written, not to a clicked picture.
              if (manager.hasNewContent) editor.takeSnapshot();
            },
          },
          beforeinput: {
            capture: true,
            beforeDispatch(event) {
              const step = event instanceof InputEvent && historySteps[event.inputType];
              if (!step) return noteCaret();
              event.preventDefault();
              if (editor.hasFocus()) step(editor);
            },
          },
          input: {
            beforeDispatch() {
              // The core doesn't count a space as new, and would lose it with the next undo.
              manager.hasNewContent = true;
            },
          },
        });
      },
      dispose: () => detach?.(),
      onPluginEvent(event) {
        const { eventType } = event;
        const isDeletion = eventType === 'contentChanged' && event.source === ChangeSource.Keyboard;
        // At Backspace and Delete, the core would still offer to redo, which brings back older text.
        if (eventType === 'input' || isDeletion) manager.clearRedo();
      },
    };
  }

  return { snapshots, coreApiOverride, createPlugin };
}
