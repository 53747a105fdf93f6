/*
 * Searches accounts for a keyword once it has stayed unchanged for 200 ms. A new keyword or query
 * function stops the pending timer, discards an answer still on its way and clears the old
 * outcome, so candidates of an earlier keyword don't linger.
 */
import { useEffect, useState } from 'react';
import {
  getCandidateSearchFailureReason,
  isActive,
  toCandidates,
  uniqueBulkRecipientCandidates,
} from './matching.ts';
import type { QueryProfiles, ResolvedRow } from './rows.ts';

const typingPauseMs = 200;

type Outcome = Pick<ResolvedRow, 'candidates' | 'reason'>;

async function search(keyword: string, queryProfiles: QueryProfiles): Promise<Outcome> {
  if (!keyword.trim()) return { candidates: [] };
  const found = await queryProfiles(keyword);
  if (found.isErr()) return { candidates: [], reason: 'requestFailed' };
  const all = uniqueBulkRecipientCandidates(toCandidates(found.value.profiles));
  const candidates = all.filter(isActive);
  const fallback = candidates.length === 0 ? 'notFound' : undefined;
  // The reason drawn from comparing all matches with the active ones wins; `notFound` only fills
  // in when that gives none and no active account is left.
  return { candidates, reason: getCandidateSearchFailureReason(all, candidates) ?? fallback };
}

/** The active accounts that match a keyword; undefined until they have arrived. */
export function useCandidateSearch(keyword: string | undefined, queryProfiles: QueryProfiles) {
  const [outcome, setOutcome] = useState<Outcome>();
  useEffect(() => {
    if (keyword === undefined) return;
    let isCurrent = true;
    const timer = setTimeout(async () => {
      const next = await search(keyword, queryProfiles);
      if (isCurrent) setOutcome(next);
    }, typingPauseMs);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
      setOutcome(undefined);
    };
  }, [keyword, queryProfiles]);
  return outcome;
}
