/*
 * Turns the entries of a recipient field that are not addresses into rows, looks them up in the
 * directory and applies the user's corrections. createCorrectionSource numbers the rows against a
 * snapshot of the field, and settleRow applies one decision and returns the next source. The
 * following decision needs that returned source, since the earlier snapshot no longer matches the
 * changed field.
 */
import type { EitherResult } from 'corvane-err-utils';
import type { CompletionProfile } from 'corvane-request-routes';
import { isValidRecipientAddress, type Person } from 'corvane-spec';
import {
  type Candidate,
  isActive,
  type MatchResult,
  matchBulkRecipientCandidates,
  toCandidates,
  uniqueBulkRecipientCandidates,
} from './matching.ts';

export const maxParallelQueries = 8;

export type QueryProfiles = (
  keyword: string,
) => Promise<EitherResult<{ profiles: CompletionProfile[]; hasMore: boolean }>>;

/** An entry of the field that is not an email address. */
export interface Row {
  /**
   * Made from the first position and then left alone, so it still identifies the row after index
   * has shifted.
   */
  id: string;
  raw: string;
  index: number;
}

export type RowReason = Extract<MatchResult, { reason: string }>['reason'] | 'requestFailed';

export interface ResolvedRow extends Row {
  candidates: Candidate[];
  reason?: RowReason;
}

export interface CorrectionSource {
  id: string;
  /** The field's recipients when the rows were numbered. */
  value: readonly Person[];
  rows: Row[];
}

export function createCorrectionSource(value: readonly Person[]): CorrectionSource {
  const rows = value.flatMap(({ email }, index) =>
    isValidRecipientAddress(email) ? [] : { id: String(index), raw: email, index },
  );
  return { id: crypto.randomUUID(), value, rows };
}

export async function resolveRow(row: Row, queryProfiles: QueryProfiles): Promise<ResolvedRow> {
  const found = await queryProfiles(row.raw);
  if (found.isErr()) return { ...row, candidates: [], reason: 'requestFailed' };
  const candidates = uniqueBulkRecipientCandidates(toCandidates(found.value.profiles));
  const active = candidates.filter(isActive);
  const match = matchBulkRecipientCandidates(row.raw, candidates);
  if (match.kind === 'resolved') {
    // The match comes first, followed by the other active accounts. No reason is set, which marks
    // the row as resolved.
    return { ...row, candidates: uniqueBulkRecipientCandidates([match.candidate, ...active]) };
  }
  // An ambiguous match offers only the accounts that tie, while a failed one offers each active
  // account the search returned.
  const offered = match.kind === 'ambiguous' ? match.candidates : active;
  return { ...row, candidates: offered, reason: match.reason };
}

export async function resolveBatch(
  source: CorrectionSource,
  resolve: (row: Row) => Promise<ResolvedRow>,
  signal: AbortSignal,
) {
  const rows: ResolvedRow[] = [];
  while (rows.length < source.rows.length && !signal.aborted) {
    // The rows already done give the start of the next slice, so 20 rows run as 8, 8 and 4. An
    // abort is noticed only between slices and leaves the result shorter than the source.
    const slice = source.rows.slice(rows.length, rows.length + maxParallelQueries);
    rows.push(...(await Promise.all(slice.map((row) => resolve(row)))));
  }
  return { sourceId: source.id, rows };
}

/**
 * Replaces a row's entry, or removes it without a recipient or for one that is already listed.
 * Returns undefined when the field has changed since the source was made.
 */
export function settleRow(
  source: CorrectionSource,
  latest: readonly Person[],
  rowId: string,
  recipient: Person | undefined,
) {
  const row = source.rows.find(({ id }) => id === rowId);
  const isCurrent =
    latest.length === source.value.length &&
    source.value.every(
      ({ email, name }, i) => latest[i]?.email === email && latest[i].name === name,
    );
  if (!row || !isCurrent) return undefined;

  // Stays undefined without a recipient and then equals no address.
  const chosen = recipient?.email.toLocaleLowerCase();
  const isListed = latest.some(
    ({ email }, index) => index !== row.index && email.toLocaleLowerCase() === chosen,
  );
  const replacement = recipient && !isListed ? [recipient] : [];
  // This is 0 for a replacement and -1 for a removal. Removing the entry at index 1 moves a later
  // row from index 3 to 2, so it still points at its own entry.
  const shift = replacement.length - 1;
  return {
    id: source.id,
    value: latest.toSpliced(row.index, 1, ...replacement),
    rows: source.rows
      .filter((other) => other !== row)
      .map((other) => (other.index > row.index ? { ...other, index: other.index + shift } : other)),
  };
}
