import { type Operation, Path } from '../model/index.ts';
import type { StoredSelection } from './storedSelection.ts';

type SelectionOperation = Extract<Operation, { type: 'set_selection' }>;

/** An operation with what its inverse needs. Selections name nodes by path, since keys may change. */
export type StoredOperation =
  | Exclude<Operation, SelectionOperation>
  | (Omit<SelectionOperation, 'selection' | 'prevSelection'> & {
      selection: StoredSelection;
      prevSelection: StoredSelection;
    });

export const BatchType = {
  input: 'input',
  select: 'select',
  scheduled: 'scheduled',
} as const;

export type BatchType = (typeof BatchType)[keyof typeof BatchType];

/** What one undo takes back. */
export interface Batch {
  readonly type: BatchType;
  readonly ops: StoredOperation[];
}

type TextEdit = Extract<StoredOperation, { type: 'insert_text' | 'remove_text' }>;

const isTextEdit = (operation: StoredOperation): operation is TextEdit =>
  operation.type === 'insert_text' || operation.type === 'remove_text';

/** Whether the user goes on with what the batch holds: typing, deleting backwards or selecting. */
export function shouldMergeToBatch(
  operation: StoredOperation,
  batch: Batch = { type: BatchType.scheduled, ops: [] },
): boolean {
  if (batch.ops.length === 0) return false;
  if (operation.type === 'set_selection') return batch.type !== BatchType.scheduled;
  if (batch.type !== BatchType.input || !isTextEdit(operation)) return false;
  const previous = batch.ops.findLast(isTextEdit);
  if (!previous || !Path.isEqual(previous.path, operation.path)) return false;
  const caret = previous.offset + (previous.type === 'insert_text' ? previous.text.length : 0);
  return (
    operation.offset === caret - (operation.type === 'remove_text' ? operation.text.length : 0)
  );
}

export function createBatch(operation: StoredOperation): Batch {
  const type = isTextEdit(operation)
    ? BatchType.input
    : operation.type === 'set_selection'
      ? BatchType.select
      : BatchType.scheduled;
  return { type, ops: [operation] };
}

interface HistoryFields {
  undos: readonly Batch[];
  redos: readonly Batch[];
  maxHistorySize: number | undefined;
}

/** The batches that can be undone and redone, the latest last. Without a limit it keeps all. */
export class History {
  readonly undos: readonly Batch[];
  readonly redos: readonly Batch[];
  readonly maxHistorySize: number | undefined;

  private constructor({ undos, redos, maxHistorySize = Infinity }: HistoryFields) {
    this.undos = undos.length > maxHistorySize ? undos.slice(undos.length - maxHistorySize) : undos;
    this.redos = redos;
    this.maxHistorySize = maxHistorySize;
  }

  static create({ maxHistorySize }: { maxHistorySize?: number | undefined } = {}): History {
    return new History({ undos: [], redos: [], maxHistorySize });
  }

  /**
   * New content ends what could be redone; a moved caret doesn't. `forceMerge` is for what belongs to
   * the same user action: the batch then grows in place, since a long action has many operations.
   * So many records at the end of the last batch began the action, and go where it goes.
   */
  mergeToLastUndoIfNeed(
    operation: StoredOperation,
    forceMerge: boolean,
    leadingCount = 0,
  ): History {
    const last = this.undos.at(-1);
    const isContent = operation.type !== 'set_selection' && operation.type !== 'noop';
    const redos = isContent && this.redos.length > 0 ? [] : this.redos;
    if (last && forceMerge) {
      last.ops.push(operation);
      return redos === this.redos ? this : this.#with({ redos });
    }
    const action = [...(last?.ops.slice(last.ops.length - leadingCount) ?? []), operation];
    const before = leadingCount > 0 ? this.#withoutLast(leadingCount) : this.undos;
    const previous = before.at(-1);
    const undos =
      previous && shouldMergeToBatch(operation, previous)
        ? [...before.slice(0, -1), { type: previous.type, ops: [...previous.ops, ...action] }]
        : [...before, { type: createBatch(operation).type, ops: action }];
    return this.#with({ undos, redos });
  }

  moveLastUndoRecordToRedos(batch: Batch): History {
    return this.#with({ undos: this.undos.slice(0, -1), redos: [...this.redos, batch] });
  }

  moveLastRedoRecordToUndos(batch = this.redos.at(-1)): History {
    if (!batch) return this;
    return this.#with({ undos: [...this.undos, batch], redos: this.redos.slice(0, -1) });
  }

  /** For a batch that can't be undone. What lies before it fits no document any more. */
  forgetUndos(): History {
    return this.#with({ undos: [] });
  }

  forgetRedos(): History {
    return this.#with({ redos: [] });
  }

  #withoutLast(count: number): readonly Batch[] {
    const last = this.undos.at(-1);
    const ops = last?.ops.slice(0, -count) ?? [];
    const others = this.undos.slice(0, -1);
    return last && ops.length > 0 ? [...others, { type: last.type, ops }] : others;
  }

  #with(fields: Partial<HistoryFields>): History {
    return new History({ ...this, ...fields });
  }
}
