import type { MailBoxDisplayItem } from 'corvane-utils';
import { type EditState, startSymbol } from './comboboxState.ts';

/** How many of the visible tags stand before the edit input; a tag that is being edited doesn't. */
export function getInputPlace(
  visible: readonly MailBoxDisplayItem[],
  { cursorEmail, editedMailbox }: EditState['editInfo'],
): number {
  if (cursorEmail === startSymbol) return 0;
  const cursor = visible.findIndex(({ addr }) => addr === cursorEmail);
  if (cursor < 0) return visible.length;
  return editedMailbox ? cursor : cursor + 1;
}
