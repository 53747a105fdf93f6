import type { Operation, Value, ValueFields } from '../model/index.ts';

/** One change since the last flush, with the values around it. */
export type OperationWithValue = { value: Value; newValue: Value } & (
  | { type: 'op'; operation: Operation }
  | { type: 'setValueField'; key: keyof ValueFields }
);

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
