import { z } from 'zod';
import { type Condition, condition } from '../mailbox/Condition.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';

export interface SortKey {
  /** A column name from our own code, never from a request. */
  column: string;
  isDescending: boolean;
}

const cursorValues = z.array(z.union([z.string(), z.number()]));

/** A cursor holds the sort values of the last row, so it stays valid when that row is deleted. */
export function encodeCursor(keys: SortKey[], row: Record<string, unknown>): string {
  return Buffer.from(JSON.stringify(keys.map(({ column }) => row[column]))).toString('base64url');
}

/** Selects the rows after a cursor; every row for the empty cursor. */
export function afterCursor(keys: SortKey[], cursor: string): Condition {
  if (cursor === '') return condition('1');
  const values = decodeCursor(cursor);
  if (values?.length !== keys.length) {
    throw new ServiceRefusal('list.invalidCursor', 'The cursor does not belong to this list.');
  }
  // Written with a leading inclusive bound, which SQLite can look up in an index.
  return keys.reduceRight((rest, { column, isDescending }, index) => {
    const beyond = isDescending ? '<' : '>';
    const sql = `${column} ${beyond}= ? AND (${column} ${beyond} ? OR (${rest.sql}))`;
    return condition(sql, values[index], values[index], ...rest.values);
  }, condition('0'));
}

export function orderBy(keys: SortKey[]): string {
  const terms = keys.map(
    ({ column, isDescending }) => `${column} ${isDescending ? 'DESC' : 'ASC'}`,
  );
  return `ORDER BY ${terms.join()}`;
}

function decodeCursor(cursor: string) {
  try {
    return cursorValues.parse(JSON.parse(Buffer.from(cursor, 'base64url').toString()));
  } catch {
    return undefined;
  }
}
