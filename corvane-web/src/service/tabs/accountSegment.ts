import {
  joinUriPathSegmentsWithEncodePreserveAt,
  resolveUriPathSegmentsWithDecode,
} from 'corvane-utils';
import { isPrefixAtAccountId } from '#web/utils/index.ts';

/** Splits a tab's path into its leading "@account" segment, if any, and the decoded rest. */
export function readAccountPath(pathname: string): { accountId?: string; segments: string[] } {
  const segments = resolveUriPathSegmentsWithDecode(pathname);
  const [first = '', ...rest] = segments;
  return isPrefixAtAccountId(first) ? { accountId: first.slice(1), segments: rest } : { segments };
}

/** The reverse of `readAccountPath`; undefined segments are left out. */
export function writeAccountPath(
  accountId: string | undefined,
  ...segments: (string | undefined)[]
): string {
  return joinUriPathSegmentsWithEncodePreserveAt(
    [accountId ? `@${accountId}` : undefined, ...segments].filter((part) => part !== undefined),
  );
}
