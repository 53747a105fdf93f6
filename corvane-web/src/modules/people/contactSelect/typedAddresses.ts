import { type MailBox, parseMailBoxList } from 'corvane-spec';
import { convertInputToMailBoxDisplayItems } from 'corvane-utils';

/** Both commas, and both semicolons, which separate the recipients of a mail. */
export const addressTextComma = [',', '\uFF0C', ';', '\uFF1B'];

/** Text that is not an address becomes an entry without a name. */
export function readTypedAddresses(text: string) {
  // A quoted name may contain a comma.
  const pieces = parseMailBoxList(text, addressTextComma) ? [text] : text.split(/[,\uFF0C;\uFF1B]/);
  return pieces
    .flatMap((piece) => convertInputToMailBoxDisplayItems(piece, addressTextComma))
    .filter(({ addr }) => addr);
}

/** What choosing the typed text itself adds; nothing if a suggestion stands for it already. */
export function getTypedTextMailboxes(text: string, suggested: readonly MailBox[]) {
  const candidates = readTypedAddresses(text);
  const [first] = candidates;
  const isSuggested = candidates.length === 1 && suggested.some(({ addr }) => addr === first?.addr);
  return first && !isSuggested ? candidates : undefined;
}
