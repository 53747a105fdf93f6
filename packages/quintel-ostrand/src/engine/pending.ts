/*
 * Decides which batches of operation records may be held back from the host, and publishes the
 * held ones to those who render them. Some predicates judge a whole flush context and answer with
 * a kind of batch or null; others compare neighbouring text edits by path and caret.
 * `PendingQueue` combines them: records that go on as typing or selecting are kept, sent to the
 * controller's input and selection streams and followed by a debounced flush, while others cause a
 * flush at once. The kept records and the start of typing last until `clear` is called.
 */
import {
  type NodePath,
  type Operation,
  Path,
  type Value,
  type ValueFields,
} from '../model/index.ts';
import { type InputData, PendingType, type SelectionData } from './heldBatch.ts';
import type { EngineController } from './Plugin.ts';
import { getOperation, isSelectionRecord, type OperationWithValue } from './records.ts';

export interface FlushContext {
  operations: readonly OperationWithValue[];
  value: Value;
  controller: EngineController;
}

export const getFlushContext = (controller: EngineController): FlushContext => ({
  operations: controller.operationWithValues,
  value: controller.value,
  controller,
});

/**
 * Setting one of these fields in the middle of a batch doesn't stop it from counting as typing.
 */
export const FIELD_SHOULD_NOT_BREAK_INPUT_PENDING: readonly (keyof ValueFields)[] = [
  'decorations',
  'injections',
  'remoteSelections',
  'selection',
];

type TextEdit = Extract<Operation, { type: 'insert_text' | 'remove_text' }>;

const isTextEdit = (operation: Operation | undefined): operation is TextEdit =>
  operation?.type === 'insert_text' || operation?.type === 'remove_text';

const isSetting = (record: OperationWithValue | undefined, key: keyof ValueFields) =>
  record?.type === 'setValueField' && record.key === key;

/** Which kind of held batch this is; null for one that goes to the host at once. */
export function shouldDebounceFlush(context: FlushContext): PendingType | null {
  // Selecting is asked first because it is the narrowest: one text edit makes it false, while
  // typing may contain selection records.
  if (isSelecting(context)) return PendingType.selection;
  if (isInputing(context)) return PendingType.input;
  return isSetNode(context) ? PendingType.setNode : null;
}

/** While an input method composes, the host hears nothing until the text is final. */
export function shouldSuppressFlush(context: FlushContext): PendingType | null {
  return isComposing(context) ? PendingType.input : null;
}

export function isSelecting({ operations, value }: FlushContext): boolean {
  // Gaining focus is accepted only as the first record, since a click can focus and select at
  // once. An empty list passes, so a caller that needs real records has to check the length, as
  // `isSelect` does.
  return operations.every(
    (record, index) =>
      isSelectionRecord(record) ||
      (index === 0 && isSetting(record, 'isFocused') && value.isFocused),
  );
}

export const isSupportInInputPending = (record: OperationWithValue): boolean =>
  record.type === 'setValueField' && FIELD_SHOULD_NOT_BREAK_INPUT_PENDING.includes(record.key);

/** Whether the batch is typing in one text. */
export function isInputing({ operations, value }: FlushContext): boolean {
  if (value.selection.isExpanded) return false;
  let path: NodePath | undefined;
  for (const record of operations) {
    const operation = getOperation(record);
    if (!operation) {
      if (!isSupportInInputPending(record)) return false;
    } else if (operation.type !== 'noop' && operation.type !== 'set_selection') {
      if (!isTextEdit(operation)) return false;
      // The first text edit fixes the path for the rest: an edit at [0, 0] followed by one at [1,
      // 0] is not typing in one text.
      path ??= operation.path;
      if (!Path.isEqual(path, operation.path)) return false;
    }
  }
  // Without a text edit there is no path, so a batch of mere selection or decoration records is
  // not typing.
  return path !== undefined;
}

/** Whether the batch sets one node's data, and its plug-in allows to hold that. */
export function isSetNode({ operations, value, controller }: FlushContext): boolean {
  const first = getOperation(operations[0]);
  if (first?.type !== 'set_node') return false;
  const isSameNode = operations.every((record) => {
    const operation = getOperation(record);
    return operation?.type === 'set_node' && Path.isEqual(operation.path, first.path);
  });
  if (!isSameNode) return false;
  // The node is read from the current value, and no answer from the plug-ins counts as a refusal.
  return Boolean(controller.query('pendingSetNodeOp', value.document.getNodeByPath(first.path)));
}

/** Whether an input method composes in the only hot block. */
export function isComposing({ value, controller }: FlushContext): boolean {
  const { composing, startText, document } = value;
  const hots = controller.getHots();
  // With two hot blocks the held batch may concern more than the composed text, so it is not
  // suppressed.
  if (composing === '' || !startText || hots.length !== 1) return false;
  return hots[0]?.node.key === document.getClosestBlock(startText.key)?.key;
}

export function isSelect({
  ops,
  controller,
}: {
  ops: readonly OperationWithValue[];
  controller: EngineController;
}): boolean {
  const { value } = controller;
  return ops.length > 0 && isSelecting({ operations: ops, value, controller });
}

/** Whether typing goes on where the previous operation left the caret. */
export function isContinuousOp(previous: Operation, next: Operation): boolean {
  if (!isTextEdit(previous) || !isTextEdit(next)) return false;
  if (!Path.isEqual(previous.path, next.path)) return false;
  // An insertion leaves the caret behind its text, a removal at its own offset. Inserting "ab" at
  // 3 gives 5; a backspace over "b" then has offset 4, which is 5 minus its length.
  const caret = previous.offset + (previous.type === 'insert_text' ? previous.text.length : 0);
  return next.offset === caret - (next.type === 'remove_text' ? next.text.length : 0);
}

export function isContinuousInput(records: readonly OperationWithValue[]): boolean {
  const changes = records.filter((record) => !isSelectionRecord(record));
  if (changes.length === 0) return false;
  // Composing records are taken out only after the check for emptiness, so a batch that has
  // nothing else still counts as input.
  const operations = changes
    .filter((record) => !isSetting(record, 'composing'))
    .map((record) => getOperation(record));
  return operations.every((operation, index) => {
    if (!isTextEdit(operation)) return false;
    const previous = operations[index - 1];
    // Each edit is compared with the one just before it, so a single jump anywhere fails the whole
    // list.
    return !previous || isContinuousOp(previous, operation);
  });
}

/** Whether new records belong to the batch that is held. */
export function shouldAppend(
  previousRecords: readonly OperationWithValue[],
  nextRecords: readonly OperationWithValue[],
): boolean {
  // Selection and composing records say nothing about where text was edited, so the last held edit
  // is compared with the first new one across them.
  const counts = (record: OperationWithValue) =>
    !isSetting(record, 'composing') && !isSelectionRecord(record);
  const previous = previousRecords.findLast(counts);
  const next = nextRecords.find(counts);
  // With nothing to compare on one side, as for an empty queue, the records may join.
  if (!previous || !next) return true;
  const [before, after] = [getOperation(previous), getOperation(next)];
  return Boolean(before && after && isContinuousOp(before, after));
}

export function getSelectionData(controller: EngineController): SelectionData {
  const { document, selection: range } = controller.value;
  const blocks = range.isCollapsedAtEdge
    ? [document.getNode(range.anchor.key)]
    : document.getLeafBlocksAtRange(range);
  const isHideSelection = controller.query('isHideSelection');
  // Missing nodes are left out and reported in the console, but the selection is still published.
  const keys = blocks.flatMap((block) => (block ? [block.key] : []));
  if (keys.length < blocks.length) {
    console.error(`Blocks at range[${range.plainViewKey}] has empty node`);
  }
  return { range, blocksKeys: new Set(keys), isHideSelection };
}

/**
 * `decorate` runs first, and its result is handed to `effect` as the context.
 */
export interface PendingDescriptor {
  type: PendingType;
  decorate(records: readonly OperationWithValue[]): InputData | null;
  effect(records: readonly OperationWithValue[], context: InputData | null): void;
  shouldAppend: typeof shouldAppend;
}

/** How held typing is published to those who render it. */
export function getPending({ controller }: { controller: EngineController }): PendingDescriptor {
  return {
    type: PendingType.input,
    decorate(records) {
      const first = records.find((record) => !isSelectionRecord(record));
      const operation = getOperation(first);
      if (first && isTextEdit(operation)) {
        const { path, offset } = operation;
        // The path belongs to the time of the record, so the node is looked up in the value stored
        // with it, not in the current one.
        const text = first.value.document.getNodeByPath(path);
        return text ? { key: text.key, startPath: path, startOffset: offset } : null;
      }
      // Without a leading text edit, as when composing starts, the start is taken from the caret.
      // A caret that can't be located in a text gives null.
      const { document, selection } = controller.value;
      const { focus } = selection;
      const startPath = focus.getPathIn(document);
      if (!first || !startPath || !focus.isTextPoint) return null;
      return { key: focus.key, startPath, startOffset: focus.offset };
    },
    effect(records, context) {
      // Every record other than a selection sends the same context once, so three typed letters in
      // one call make three events; the selection follows once, after them.
      for (const record of records) {
        if (context && !isSelectionRecord(record)) controller.inputData$.next(context);
      }
      controller.selectionData$.next(getSelectionData(controller));
    },
    shouldAppend,
  };
}

/** Holds typing and selecting for a controller without hot blocks. */
export class PendingQueue {
  readonly #controller: EngineController;
  #records: readonly OperationWithValue[] = [];
  #context: InputData | null = null;

  constructor(controller: EngineController) {
    this.#controller = controller;
  }

  get size(): number {
    return this.#records.length;
  }

  /**
   * Both go together: a leftover context would give the next typing the old start, since `queue`
   * fills it only when it is null.
   */
  clear(): void {
    this.#records = [];
    this.#context = null;
  }

  queue(records: readonly OperationWithValue[]): void {
    const controller = this.#controller;
    const pending = getPending({ controller });
    const all = [...this.#records, ...records];
    // The joined list is judged, not just the new records, so what is held stays one unbroken run.
    const isInput = isContinuousInput(all) && pending.shouldAppend(this.#records, records);
    // Records that fit neither kind are not added to the held ones; the controller flushes
    // immediately.
    if (!isInput && !isSelect({ ops: all, controller })) {
      controller.flush();
      return;
    }
    this.#records = all;
    // Set once per run: letters typed from offset 0 keep 0 as their start, however many follow.
    if (isInput) this.#context ??= pending.decorate(all);
    // Only the new records are published, because the held ones were sent when they came in.
    pending.effect(records, this.#context);
    controller.onPending?.(controller.value);
    controller.debouncedFlush();
  }
}

export const createPendingQueue = (controller: EngineController): PendingQueue =>
  new PendingQueue(controller);
