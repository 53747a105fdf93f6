import { sqliteCodeOf } from './createDatabaseInstance.ts';

/** Whether an exception is about the record that was to be written. Others can still be. */
export function isRecordRefused(exception: unknown): boolean {
  return /^SQLITE_(CONSTRAINT|MISMATCH|TOOBIG)/.test(sqliteCodeOf(exception) ?? '');
}
