export type Row<Record> = { [Column in keyof Record]-?: NonNullable<Record[Column]> | null };

/** Turns a row into a record in which every NULL is an absent field. */
export function withoutNulls<Record>(row: Row<Record>): Record {
  return Object.fromEntries(Object.entries(row).filter(([, value]) => value !== null)) as Record;
}
