/*
 * Decides which directory account a typed name or employee number means. Profiles become
 * candidates, and text is compared in normalised form, with employee numbers taking precedence
 * over names. exactRecipient accepts only a certain match, while matchBulkRecipientCandidates also
 * tries partial names and returns one candidate, a choice or a reason for failure. An account
 * without a status counts as uncertain, not as active.
 */
import type { CompletionProfile } from 'corvane-request-routes';
import { isValidRecipientAddress, type Person, uniqueByEmail } from 'corvane-spec';

type Names = Pick<CompletionProfile, 'name' | 'accountName' | 'displayName' | 'nickName'>;

export type Candidate = Names &
  Pick<CompletionProfile, 'email' | 'employeeNo' | 'departmentId' | 'avatarAddr'> & {
    status?: string;
  };

export type MatchResult =
  | { kind: 'resolved'; candidate: Candidate; matchedBy: 'employeeNo' | 'name' }
  | { kind: 'ambiguous'; candidates: Candidate[]; reason: 'duplicateEmployeeNo' | 'duplicateName' }
  | { kind: 'failed'; reason: 'statusUnknown' | 'inactive' | 'notFound' };

/**
 * NFKC turns full-width letters and digits into plain ones, so they compare as equal.
 */
export const normalizeMatchText = (text = '') => text.normalize('NFKC').trim().toLowerCase();

/** Ignores case, character width and the spacing around a nickname's parentheses. */
export const normalizeName = (text: string) =>
  normalizeMatchText(text)
    .replace(/\s+/g, ' ')
    .replace(/ ?([()]) ?/g, '$1');

export function contactNames({ name, displayName, accountName, nickName }: Names): string[] {
  // Lets text such as Ann Lee (Annie) match an account that stores the name and the nickname
  // separately.
  const composite = name && nickName && `${name} (${nickName})`;
  return [name, displayName, accountName, nickName, composite].flatMap((each) => each || []);
}

export const isActive = ({ status }: Candidate) => status === 'NORMAL';

export const uniqueBulkRecipientCandidates = (candidates: Candidate[]) => uniqueByEmail(candidates);

export function toCandidate(profile: CompletionProfile): Candidate | undefined {
  const { sourceType, primaryEmail, displayEmail: _, accountStatus: status, ...fields } = profile;
  const email = primaryEmail || profile.email;
  // Profiles of another source type, or without an address, give no candidate.
  return sourceType === 'USER' && email ? { ...fields, email, status } : undefined;
}

export const toCandidates = (profiles: readonly CompletionProfile[]) =>
  profiles.flatMap((profile) => toCandidate(profile) ?? []);

export const toRecipient = ({ email, displayName, name }: Candidate, typed: string): Person => ({
  email,
  name: displayName || name || typed,
});

function withEmployeeNo(text: string, candidates: Candidate[]) {
  const number = normalizeMatchText(text);
  // Empty text matches nobody. Without that check it would equal the number of each candidate that
  // has none, since both normalise to an empty string.
  return candidates.filter(({ employeeNo }) => number && normalizeMatchText(employeeNo) === number);
}

/** The one active account whose employee number or name is exactly the text. */
export function exactRecipient(
  text: string,
  profiles: readonly CompletionProfile[],
): Person | undefined {
  const candidates = toCandidates(profiles);
  const numbered = withEmployeeNo(text, candidates);
  // A matching number decides the outcome: if it is not certain, names are not tried. The same
  // address may occur twice, but two addresses under one number give no result.
  if (numbered[0]) {
    const isCertain =
      uniqueBulkRecipientCandidates(numbered).length === 1 &&
      numbered.every(isActive) &&
      isValidRecipientAddress(numbered[0].email);
    return isCertain ? toRecipient(numbered[0], text) : undefined;
  }

  const keyword = normalizeName(text);
  const findName = (candidate: Candidate) =>
    contactNames(candidate).find((name) => normalizeName(name) === keyword);
  const named = candidates.filter(findName);
  // A namesake of unknown status could be active, so no match by name is certain beside one.
  if (named.some(({ status }) => !status)) return undefined;
  const [only, other] = uniqueBulkRecipientCandidates(
    named.filter((candidate) => isActive(candidate) && isValidRecipientAddress(candidate.email)),
  );
  // Inactive namesakes do not count here. The recipient gets the name that matched, not the
  // preferred display name that toRecipient would choose.
  return only && !other ? { email: only.email, name: findName(only) ?? text } : undefined;
}

/** Exact matches, or else prefix matches, or else suffix matches. */
export function rankNameCandidates(name: string, candidates: Candidate[]): Candidate[] {
  const keyword = normalizeName(name);
  const tiers = [
    (value: string) => value === keyword,
    (value: string) => value.startsWith(keyword),
    (value: string) => value.endsWith(keyword),
  ];
  // The first tier with a hit ends the search. For lee, an account named Lee hides Lee Wong and
  // Ann Lee, and without it Lee Wong still hides Ann Lee.
  for (const matches of tiers) {
    const tier = candidates.filter((candidate) =>
      contactNames(candidate).map(normalizeName).filter(Boolean).some(matches),
    );
    if (tier.length > 0) return uniqueBulkRecipientCandidates(tier);
  }
  return [];
}

export function getCandidateSearchFailureReason(candidates: Candidate[], active: Candidate[]) {
  if (active.length > 0) return undefined;
  // An unknown status outranks a frozen one, because the account might still be usable.
  if (candidates.some(({ status }) => !status)) return 'statusUnknown';
  return candidates.some(({ status }) => status === 'FREEZE') ? 'inactive' : undefined;
}

export function matchBulkRecipientCandidates(keyword: string, found: Candidate[]): MatchResult {
  const candidates = uniqueBulkRecipientCandidates(found);
  const numbered = withEmployeeNo(keyword, candidates);
  const matchedBy = numbered.length > 0 ? 'employeeNo' : 'name';
  const matches = matchedBy === 'name' ? rankNameCandidates(keyword, candidates) : numbered;
  // This comes before the active accounts are counted, so one active match beside one of unknown
  // status is a failure and not a resolved entry.
  if (matches.some(({ status }) => !status)) return { kind: 'failed', reason: 'statusUnknown' };
  const active = matches.filter(isActive);
  if (!active[0]) {
    // A status other than FREEZE ends as notFound, just as no match at all does.
    return { kind: 'failed', reason: getCandidateSearchFailureReason(matches, []) ?? 'notFound' };
  }
  if (active.length === 1) return { kind: 'resolved', candidate: active[0], matchedBy };
  const reason = matchedBy === 'name' ? 'duplicateName' : 'duplicateEmployeeNo';
  return { kind: 'ambiguous', candidates: active, reason };
}
