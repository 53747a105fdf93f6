/*
 * Applies auto-corrections in a roosterjs editor by pairing native input events with an edit of a
 * single text node. A plain `beforeinput` records the node and the caret, the matching `input`
 * confirms them, and `correct` asks the handlers, then replaces the text between two tagged
 * snapshots. The applied correction stays behind as the active transaction. Undoing it, or
 * deleting with the selection in its node, marks it as rejected, which blocks the same correction
 * as long as the text before the input reads the same. The tags in the snapshots tell a later
 * restore whether it belongs to that transaction.
 */
import type { IEditor, Snapshot } from 'roosterjs-content-model-types';
import type {
  EditorProofreadingLiveTextInput,
  EditorProofreadingLiveTextUnit,
  EditorProofreadingSnapshotConnection,
  EditorProofreadingSnapshotState,
} from '../editor/types.ts';
import type { EditorAutoCorrectHandler, EditorAutoCorrection } from './autoCorrectHandler.ts';
import { getCorrectedCaretOffset } from './correctedCaretOffset.ts';
import { getCollapsedSelectionRange, getSelectionRange, restoreSelection } from './selection.ts';
import { parseSnapshotTag, type SnapshotTag, serializeSnapshotTag } from './snapshotTag.ts';

/**
 * `decorateUndoSnapshot` writes under this key and `followRestore` reads from it, so changing it
 * cuts the link to snapshots already taken.
 */
const AUTO_CORRECT_SNAPSHOT_STATE_KEY = 'corvaneAutoCorrect';

type ResolveLiveTextUnit = (
  input: EditorProofreadingLiveTextInput,
) => EditorProofreadingLiveTextUnit | undefined;

export interface RoosterAutoCorrectExecutorOptions {
  editor: IEditor;
  root: HTMLElement;
  /** The first one that returns a correction wins. */
  handlers: readonly EditorAutoCorrectHandler[];
  resolveLiveTextUnit: ResolveLiveTextUnit;
  /** The same for content that an undo has just rebuilt. */
  resolveRestoredLiveTextUnit: ResolveLiveTextUnit;
  /** Called after each correction, which the editor doesn't report itself. */
  onCorrected: () => void;
}

export interface RoosterAutoCorrectExecutor extends EditorProofreadingSnapshotConnection {
  setHandlers(handlers: readonly EditorAutoCorrectHandler[]): void;
  /** Corrects the word that an input has completed. */
  correct(input: EditorProofreadingLiveTextInput): void;
  dispose(): void;
}

interface PendingInput {
  activationEpoch: number;
  beforeInputEvent: InputEvent;
  inputText: string;
  textNode: Text;
  caretOffset: number;
}

/** The text around an input, by which it is recognised in rebuilt content. */
interface TextProof {
  inputText: string;
  textBeforeInput: string;
  textAfterInput: string;
}

/**
 * At most one correction is tracked at a time. Its mode alternates: 'applied' while the
 * replacement stands, 'rejected' once the user has undone or deleted it, and 'applied' again after
 * a redo.
 */
interface Transaction {
  transactionId: number;
  mode: 'applied' | 'rejected';
  /**
   * Restoring a snapshot rebuilds the content, so `followRestore` replaces this node with the one
   * that holds the caret afterwards.
   */
  liveTextNode: Text;
  originalProof: TextProof;
  correctedProof: TextProof;
}

/**
 * Shared by all executors of the module, so that a tag from one of them is not taken for
 * another's, whose transaction ids also start at 1.
 */
let nextAutoCorrectExecutorId = 0;

/**
 * Corrects what the user has just typed, each time as an undo step of its own. A correction that the
 * user undoes or deletes isn't made again.
 */
export function createRoosterAutoCorrectExecutor({
  editor,
  root,
  resolveLiveTextUnit,
  resolveRestoredLiveTextUnit,
  onCorrected,
  ...options
}: RoosterAutoCorrectExecutorOptions): RoosterAutoCorrectExecutor {
  const executorId = ++nextAutoCorrectExecutorId;
  let { handlers } = options;
  /** Rises with each composition and each change of the handlers, which void a recorded input. */
  let activationEpoch = 0;
  let nextTransactionId = 0;
  let isComposing = false;
  // Raised while a correction edits the document, so that the event handlers and
  // `handleUndoSnapshotRestore` ignore what the correction itself sets off, including its own
  // rollback.
  let isApplying = false;
  let disposed = false;
  let pendingInput: PendingInput | undefined;
  let activeTransaction: Transaction | undefined;
  // Set just for the duration of `takeTransactionSnapshot`; snapshots the editor takes at other
  // times therefore get no tag.
  let armedSnapshotTag: SnapshotTag | undefined;

  function clearTransientState() {
    pendingInput = undefined;
    activeTransaction = undefined;
    armedSnapshotTag = undefined;
  }

  // Forgets the recorded input and also the tracked correction, so a rejection doesn't outlive a
  // composition or a change of handlers.
  function startNewEpoch() {
    activationEpoch += 1;
    clearTransientState();
  }

  function handleCompositionStart() {
    isComposing = true;
    startNewEpoch();
  }

  function handleCompositionEnd() {
    isComposing = false;
    startNewEpoch();
  }

  // Runs on `beforeinput`, before the deletion has changed the text. With the whole selection in
  // the corrected node, the deletion counts as a rejection; anywhere else the tracking ends. A
  // transaction that is already rejected is left alone, so the user can go on deleting without
  // losing the block.
  function rememberRejectedCorrection() {
    if (activeTransaction?.mode !== 'applied') return;
    const range = getSelectionRange(root);
    const { liveTextNode } = activeTransaction;
    const isInside = range?.startContainer === liveTextNode && range.endContainer === liveTextNode;
    activeTransaction = isInside ? { ...activeTransaction, mode: 'rejected' } : undefined;
  }

  function handleBeforeInput(event: InputEvent) {
    // Cleared first on each event, so that an `input` can't be paired with an older `beforeinput`.
    pendingInput = undefined;
    if (isApplying) return;
    if (event.inputType.startsWith('delete') || event.inputType === 'historyUndo') {
      rememberRejectedCorrection();
      return;
    }
    const caret = getCollapsedSelectionRange(root);
    const isPlainInsertion =
      handlers.length > 0 &&
      !event.defaultPrevented &&
      event.inputType === 'insertText' &&
      !isComposing &&
      !event.isComposing;
    // Anything but plain typing at a caret in a text node, such as a paste, a line break or typing
    // over a selection, ends the tracking too, and with it a remembered rejection.
    if (!isPlainInsertion || !event.data || !(caret?.startContainer instanceof Text)) {
      clearTransientState();
      return;
    }
    // Taken before the browser inserts the text, so the offset is where the typed text will begin.
    pendingInput = {
      activationEpoch,
      beforeInputEvent: event,
      inputText: event.data,
      textNode: caret.startContainer,
      caretOffset: caret.startOffset,
    };
  }

  function handleInput(event: Event) {
    const input = pendingInput;
    pendingInput = undefined;
    // Cancellation is checked again here because another listener may have cancelled the event
    // after it was recorded.
    const isAnnounced =
      input?.activationEpoch === activationEpoch &&
      !input.beforeInputEvent.defaultPrevented &&
      event instanceof InputEvent &&
      event.inputType === 'insertText' &&
      event.data === input.inputText;
    if (!input || !isAnnounced || isApplying || isComposing) return;

    const { textNode, caretOffset, inputText } = input;
    // A space typed at offset 3 must leave the caret at offset 4 of the same node. If it is
    // elsewhere, the browser or the editor has placed the text differently and the recorded
    // offsets no longer describe it.
    const inputEndOffset = caretOffset + inputText.length;
    const caret = getCollapsedSelectionRange(root);
    if (caret?.startContainer !== textNode || caret.startOffset !== inputEndOffset) return;
    correct({ textNode, inputStartOffset: caretOffset, inputEndOffset, inputText });
  }

  function correct(input: EditorProofreadingLiveTextInput) {
    const { textNode } = input;
    const unit = resolveLiveTextUnit(input);
    const correction = unit && getFirstCorrection(handlers, unit);
    if (!correction) return;
    const originalProof = createTextProof(unit);
    // Just the text before the input is compared. After "teh " has been corrected and undone,
    // "teh" followed by a comma is left alone as well, although the completing character differs.
    if (
      activeTransaction?.mode === 'rejected' &&
      isSameTextBefore(originalProof, activeTransaction.originalProof)
    ) {
      return;
    }
    const range = unit.resolveRange(correction.range);
    // The replacement is made with `replaceData` on one node, so a range that reaches into a
    // neighbouring node is given up.
    if (range?.startContainer !== textNode || range.endContainer !== textNode) return;
    applyCorrection({
      textNode,
      startOffset: range.startOffset,
      endOffset: range.endOffset,
      replacementText: correction.replacementText,
      originalProof,
      correctedProof: correctTextProof(originalProof, correction),
    });
  }

  function applyCorrection(correction: {
    textNode: Text;
    startOffset: number;
    endOffset: number;
    replacementText: string;
    originalProof: TextProof;
    correctedProof: TextProof;
  }) {
    const { textNode, startOffset, endOffset, replacementText } = correction;
    const transactionId = ++nextTransactionId;
    // The caret stays there while a button has the focus, which restoring it would take away.
    const isInUse = root.matches(':focus-within');
    const caret = isInUse ? getCollapsedSelectionRange(root)?.cloneRange() : undefined;
    // The offset is read before the edit because `replaceData` moves the boundaries of live
    // ranges, the cloned one included. With "cant" at 0 to 4 replaced by "can't", a caret at 5
    // belongs at 5 + 5 - 4 = 6.
    const caretOffset = caret?.startContainer === textNode ? caret.startOffset : undefined;
    let before: Snapshot | null = null;
    isApplying = true;
    try {
      // This must come before the edit: it is the state an undo returns to and also the rollback
      // if a later step throws. Without it nothing is changed.
      before = takeTransactionSnapshot(transactionId, 'before');
      if (!before) return;
      textNode.replaceData(startOffset, endOffset - startOffset, replacementText);
      if (caret && caretOffset !== undefined) {
        const corrected = { startOffset, endOffset };
        const offset = getCorrectedCaretOffset(caretOffset, corrected, replacementText);
        caret.setStart(textNode, offset);
        caret.collapse(true);
        // Throwing leads to the rollback below, so a correction that would leave the caret in the
        // wrong place is taken back as a whole.
        if (!restoreSelection(editor, caret)) throw new Error('The caret could not be restored.');
      }
      // Gives a redo its target; its tag has the same transaction id as the one before the edit.
      takeTransactionSnapshot(transactionId, 'after');
      activeTransaction = {
        transactionId,
        mode: 'applied',
        liveTextNode: textNode,
        originalProof: correction.originalProof,
        correctedProof: correction.correctedProof,
      };
    } catch {
      activeTransaction = undefined;
      if (before) restoreSnapshot(editor, before);
    } finally {
      isApplying = false;
    }
    // Also reached after a rollback, which may have rebuilt the content. When the editor returns
    // no first snapshot, the method has already left.
    onCorrected();
  }

  function takeTransactionSnapshot(
    transactionId: number,
    phase: SnapshotTag['phase'],
  ): Snapshot | null {
    // The tag has to be set before the call, as the editor asks for the extra state while it takes
    // the snapshot. Disarming in `finally` keeps a failed snapshot from tagging the next one.
    armedSnapshotTag = { executorId, transactionId, phase };
    try {
      // Calls `decorateUndoSnapshot`.
      return editor.takeSnapshot();
    } finally {
      armedSnapshotTag = undefined;
    }
  }

  /** Follows an undo or redo of the latest correction; any other one ends its tracking. */
  function followRestore(
    transaction: Transaction,
    additionalState: EditorProofreadingSnapshotState,
  ): Transaction | undefined {
    const tag = parseSnapshotTag(additionalState[AUTO_CORRECT_SNAPSHOT_STATE_KEY]);
    // The phase must fit the mode: 'before' is expected while the correction is applied (an undo),
    // 'after' while it is rejected (a redo). A tag of an older transaction or of another executor
    // ends the tracking.
    const isOwn =
      tag?.executorId === executorId &&
      tag.transactionId === transaction.transactionId &&
      transaction.mode === (tag.phase === 'before' ? 'applied' : 'rejected');
    if (!isOwn) return undefined;

    const isUndone = tag.phase === 'before';
    const proof = isUndone ? transaction.originalProof : transaction.correctedProof;
    const caret = getCollapsedSelectionRange(root);
    if (!(caret?.startContainer instanceof Text)) return undefined;
    // The restored caret is expected right behind the input. With the caret at 4 and a space as
    // input, the input starts at 3; a caret at 0 would give -1, so there is no room for the input
    // and the tracking ends.
    const inputStartOffset = caret.startOffset - proof.inputText.length;
    if (inputStartOffset < 0) return undefined;
    const unit = resolveRestoredLiveTextUnit({
      textNode: caret.startContainer,
      inputStartOffset,
      inputEndOffset: caret.startOffset,
      inputText: proof.inputText,
    });
    // The old node can't be compared with the rebuilt one, so the text before, in and after the
    // input has to match exactly before the new node is accepted.
    if (!unit || !matchesCorrectionTextProof(unit, proof)) return undefined;
    return {
      ...transaction,
      mode: isUndone ? 'rejected' : 'applied',
      liveTextNode: caret.startContainer,
    };
  }

  // One signal belongs to all four listeners, so `dispose` removes them with a single abort.
  const listeners = new AbortController();
  const { signal } = listeners;
  root.addEventListener('compositionstart', handleCompositionStart, { signal });
  root.addEventListener('compositionend', handleCompositionEnd, { signal });
  root.addEventListener('beforeinput', handleBeforeInput, { signal });
  root.addEventListener('input', handleInput, { signal });

  return {
    correct,
    decorateUndoSnapshot(additionalState) {
      if (disposed || !armedSnapshotTag) return;
      additionalState[AUTO_CORRECT_SNAPSHOT_STATE_KEY] = serializeSnapshotTag(armedSnapshotTag);
    },
    handleUndoSnapshotRestore(additionalState) {
      if (disposed || isApplying || !activeTransaction) return;
      activeTransaction = followRestore(activeTransaction, additionalState);
    },
    // An input recorded under the old handlers is dropped, not passed to the new ones.
    setHandlers(next) {
      handlers = next;
      startNewEpoch();
    },
    dispose() {
      if (disposed) return;
      disposed = true;
      startNewEpoch();
      listeners.abort();
    },
  };
}

/**
 * All handlers get the same input, and those behind the first match are not called, so their order
 * is their priority.
 */
function getFirstCorrection(
  handlers: readonly EditorAutoCorrectHandler[],
  unit: EditorProofreadingLiveTextUnit,
): EditorAutoCorrection | undefined {
  const input = {
    textBeforeNode: unit.textBeforeNode,
    textBeforeInput: unit.textBeforeInput,
    inputText: unit.text.slice(unit.inputRange.start, unit.inputRange.end),
    textAfterInput: unit.textAfterInput,
    continuesSentence: unit.continuesSentence,
  };
  for (const handler of handlers) {
    const correction = handler(input);
    if (correction) return correction;
  }
  return undefined;
}

function createTextProof(unit: EditorProofreadingLiveTextUnit): TextProof {
  const { text, inputRange, textBeforeInput, textAfterInput } = unit;
  const inputText = text.slice(inputRange.start, inputRange.end);
  return { inputText, textBeforeInput, textAfterInput };
}

/**
 * Predicts the text a redo should bring back. The range counts from the start of the text before
 * the input: in "say teh", range 4 to 7 with "the" gives "say the". The input and the text after
 * it stay as they are.
 */
function correctTextProof(
  { textBeforeInput, ...others }: TextProof,
  { range, replacementText }: EditorAutoCorrection,
): TextProof {
  const before = textBeforeInput.slice(0, range.start);
  const after = textBeforeInput.slice(range.end);
  return { ...others, textBeforeInput: before + replacementText + after };
}

function isSameTextBefore(a: TextProof, b: TextProof): boolean {
  return a.textBeforeInput === b.textBeforeInput;
}

function matchesCorrectionTextProof(
  unit: EditorProofreadingLiveTextUnit,
  proof: TextProof,
): boolean {
  const found = createTextProof(unit);
  return (
    isSameTextBefore(found, proof) &&
    found.inputText === proof.inputText &&
    found.textAfterInput === proof.textAfterInput
  );
}

/** The last safety net of a failed correction, so its own failure must not do more harm. */
function restoreSnapshot(editor: IEditor, snapshot: Snapshot): void {
  try {
    editor.restoreSnapshot(snapshot);
  } catch {
    // The text stays as it is.
  }
}
