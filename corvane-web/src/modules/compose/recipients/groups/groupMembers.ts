/*
 * Loads a mail group's members page by page and puts them in the group's place in a recipient
 * list. A failed page or a total above the cap discards what was loaded before it.
 */
import type { BasicError, EitherResult } from 'corvane-err-utils';
import { isSameEmail, type Person, uniqueByEmail } from 'corvane-spec';

export const MaxExpandMailGroupMembers = 500;

interface Member {
  email: string;
  displayEmail?: string;
  displayName?: string;
}

type Collection =
  | { kind: 'ok'; members: Member[] }
  | { kind: 'tooLarge'; total: number }
  | { kind: 'empty' }
  | { kind: 'error'; error: BasicError };

export async function collectMailGroupMembers(
  fetchPage: (offset: number) => Promise<EitherResult<{ members: Member[]; total: number }>>,
  cap: number,
): Promise<Collection> {
  const members: Member[] = [];
  let total = Number.POSITIVE_INFINITY;
  // The offset is the number of members already held, so short pages leave no gap: with 120
  // members in pages of 50, the offsets are 0, 50 and 100.
  while (members.length < Math.min(total, cap)) {
    const page = await fetchPage(members.length);
    if (page.isErr()) return { kind: 'error', error: page.value };
    total = page.value.total;
    if (total > cap) return { kind: 'tooLarge', total };
    // Without this, an empty page below the total would make the loop request the same offset
    // forever.
    if (page.value.members.length === 0) break;
    members.push(...page.value.members);
  }
  return members.length > 0 ? { kind: 'ok', members } : { kind: 'empty' };
}

/** Members get their display address, as every other chip has; the first of a duplicate stays. */
export function replaceGroupWithMembers(
  recipients: readonly Person[],
  groupAddress: string,
  members: readonly Member[],
): Person[] {
  const expanded = recipients.flatMap((recipient) =>
    isSameEmail(recipient.email, groupAddress)
      ? members.map((it) => ({ email: it.displayEmail || it.email, name: it.displayName ?? '' }))
      : recipient,
  );
  return uniqueByEmail(expanded);
}
