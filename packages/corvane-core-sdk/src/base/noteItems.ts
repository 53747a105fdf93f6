import { type EitherResult, isServiceUnreachable, ok } from 'corvane-err-utils';
import { resendIfLost } from 'corvane-utils';

type Identified = { id: string };

/** Tells whether an item has been added since the list was noted. */
export type IsAdded = (item: Identified) => boolean;

/** Whether there was a list, without which nothing counts as added. */
export const canTellAdded = (isAdded: IsAdded): boolean => isAdded({ id: '' });

/**
 * Notes what there is before something is created, to recognise afterwards what a lost response hid. For
 * what can't be told from others by its content. Without a list, nothing counts as added.
 */
export async function noteItems(
  list: () => Promise<EitherResult<readonly Identified[] | undefined>>,
): Promise<EitherResult<IsAdded>> {
  const before = await resendIfLost(list);
  // Nothing has been sent yet.
  if (before.isErr() && isServiceUnreachable(before.value)) return before;
  const items = before.isOk() ? before.value : undefined;
  const known = new Set(items?.map(({ id }) => id));
  return ok(({ id }) => items !== undefined && !known.has(id));
}
