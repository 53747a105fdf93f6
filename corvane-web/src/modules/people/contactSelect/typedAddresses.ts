import type { MailBox } from 'corvane-spec';
import { readEnteredMailboxes } from 'corvane-utils';

/** What choosing the typed text itself adds; nothing if a suggestion stands for it already. */
export function getTypedTextMailboxes(text: string, suggested: readonly MailBox[]) {
  const candidates = readEnteredMailboxes(text);
  const [first] = candidates;
  const isSuggested = candidates.length === 1 && suggested.some(({ addr }) => addr === first?.addr);
  return first && !isSuggested ? candidates : undefined;
}
