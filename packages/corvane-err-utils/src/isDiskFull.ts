import { GlobalErrCode } from './globalErrCode.ts';

const diskFullCodes: ReadonlySet<unknown> = new Set([
  'ENOSPC',
  'SQLITE_FULL',
  // The file beside a database that its connections share can't grow.
  'SQLITE_IOERR_SHMSIZE',
  // Among others, for a quota that is used up.
  'SQLITE_IOERR_WRITE',
  GlobalErrCode.IO_INSUFFICIENT_DISK_SPACE,
]);

/** EDQUOT, which Node has no code for. */
const quotaExceeded = -122;

/** Whether an error, or any of its causes, says that the disk is full, or the user's share of it. */
export function isDiskFull(error: unknown): boolean {
  const seen = new Set<unknown>();
  let current = error;
  while (typeof current === 'object' && current !== null && !seen.has(current)) {
    if ('code' in current && diskFullCodes.has(current.code)) return true;
    if ('errno' in current && current.errno === quotaExceeded) return true;
    seen.add(current);
    current = 'cause' in current ? current.cause : undefined;
  }
  return false;
}
