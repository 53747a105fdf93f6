/*
 * Turns whatever an update step threw into an error with a short code, keeping the exception as
 * its cause.
 */
import { type BasicError, isDiskFull } from 'corvane-err-utils';

/** When and for how long a version was downloaded. */
export interface DownloadTiming {
  version: string;
  startedAt: number;
  durationMs: number;
}

export function toUpdaterError(cause: unknown): BasicError {
  if (!(cause instanceof Error)) return { code: 'UNKNOWN', reason: 'Unknown updater error', cause };
  const reason = cause.message;
  const causeCode = 'code' in cause && typeof cause.code === 'string' ? cause.code : undefined;
  // A full disk comes first, then the exception's own code; the message is consulted only without
  // either.
  const ownCode = isDiskFull(cause) ? 'ENOSPC' : causeCode;
  const networkError = /^net::(ERR_[A-Z\d_]+)/.exec(reason)?.[1];
  // Relies on the wording of the error in `fetchFromFeed`: `status 503:` becomes "http:503".
  const status = /^Cannot download "[^"]*", status ([45]\d\d):/.exec(reason)?.[1];
  return {
    code: ownCode || networkError || (status ? `http:${status}` : 'UNKNOWN'),
    reason,
    cause,
  };
}
