import type { Operation, Value, ValueFields } from '../model/index.ts';

/** One change since the last flush, with the values around it. */
export type OperationWithValue = { value: Value; newValue: Value } & (
  | { type: 'op'; operation: Operation }
  | { type: 'setValueField'; key: keyof ValueFields }
);

/** Of the records of a long batch, only the first ones and then one in so many keep their values. */
const KEPT_RECORDS = 64;

/** Makes its values again if somebody asks for them. */
class ReplayedRecord {
  readonly type = 'op';
  readonly operation: Operation;
  readonly #previous: { readonly newValue: Value };
  #newValue: Value | undefined;

  constructor(operation: Operation, previous: { readonly newValue: Value }, newValue?: Value) {
    this.operation = operation;
    this.#previous = previous;
    this.#newValue = newValue;
  }

  get value(): Value {
    return this.#previous.newValue;
  }

  get newValue(): Value {
    if (this.#newValue) return this.#newValue;
    // Thousands of them can follow each other.
    const open: ReplayedRecord[] = [];
    let record: { readonly newValue: Value } = this;
    while (record instanceof ReplayedRecord && !record.#newValue) {
      open.push(record);
      record = record.#previous;
    }
    let value = record.newValue;
    for (const each of open.reverse()) {
      value = value.applyOperation(each.operation);
      each.#newValue = value;
    }
    return value;
  }
}

/** For operations that were applied in one step. */
export function createRecordsOfStep(
  operations: readonly Operation[],
  { value, newValue }: { value: Value; newValue: Value },
): OperationWithValue[] {
  let previous: { readonly newValue: Value } = { newValue: value };
  return operations.map((operation, index) => {
    const isLast = index === operations.length - 1;
    const record = new ReplayedRecord(operation, previous, isLast ? newValue : undefined);
    previous = record;
    return record;
  });
}

/**
 * Pasting a long text or marking all of it makes thousands of versions of the document. Keeping them
 * until the flush would cost more than the edits themselves.
 */
export function createRecord(
  operation: Operation,
  values: { value: Value; newValue: Value },
  /** Those of the batch, and the value that the last one led to. */
  { records, recordedValue }: { records: OperationWithValue[]; recordedValue: Value | null },
): OperationWithValue {
  const previous = records.at(-1);
  const isKept =
    records.length % KEPT_RECORDS === 0 ||
    records.length < KEPT_RECORDS ||
    // Another split would give the second half another key.
    operation.type === 'split_node';
  return !previous || isKept || recordedValue !== values.value
    ? { type: 'op', operation, ...values }
    : new ReplayedRecord(operation, previous);
}

export const getOperation = (record: OperationWithValue | undefined): Operation | undefined =>
  record?.type === 'op' ? record.operation : undefined;

export const isSelectionRecord = (record: OperationWithValue): boolean =>
  getOperation(record)?.type === 'set_selection';

/** Whether an operation changes only text or marks, never the shape of the tree. */
export const isTextOp = ({ type }: Operation): boolean =>
  type === 'insert_text' ||
  type === 'remove_text' ||
  type === 'add_mark' ||
  type === 'remove_mark' ||
  type === 'set_mark';
