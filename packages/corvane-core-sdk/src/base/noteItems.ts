import { type EitherResult, isOutOfReach, ok } from 'corvane-err-utils';
import { resendIfLost } from 'corvane-utils';

type Identified = { id?: string };

/** Tells whether an item has been added since the list was noted. */
export type IsAdded = (item: Identified) => boolean;

/** What `noteItems` resolves to without a list: nothing counts as added. */
export const neverAdded: IsAdded = () => false;

/**
 * Notes what there is before something is created, to recognise afterwards what a lost response hid. For
 * what can't be told from others by its content.
 */
export async function noteItems(
  list: () => Promise<EitherResult<readonly Identified[] | undefined>>,
): Promise<EitherResult<IsAdded>> {
  const before = await resendIfLost(list);
  // Nothing has been sent yet.
  if (before.isErr() && isOutOfReach(before.value)) return before;
  if (before.isErr() || !before.value) return ok(neverAdded);
  const known = new Set(before.value.map(({ id }) => id));
  return ok(({ id }) => !known.has(id));
}
