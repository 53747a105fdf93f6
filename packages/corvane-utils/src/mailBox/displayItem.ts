import {
  type MailBox,
  mailBoxToPerson,
  type Person,
  parseAddr,
  parseMailBoxList,
  splitMailboxInput,
} from 'corvane-spec';

/** A mailbox as views show it: always with a name, though it may be empty. */
export interface MailBoxDisplayItem {
  addr: string;
  name: string;
}

/** Names a mailbox that has no name after its local part. */
export function convertMailBoxToMailBoxDisplayItem({ addr, name }: MailBox): MailBoxDisplayItem {
  if (name) return { addr, name };
  const parsed = parseAddr(addr);
  return { addr, name: parsed.isOk() ? parsed.value.localPart : '' };
}

/** The people of a link; who has no name is named after the local part. */
export const mailBoxesToPeople = (mailBoxes: readonly MailBox[]): Person[] =>
  mailBoxes.map(convertMailBoxToMailBoxDisplayItem).map(mailBoxToPerson);

/** Reads an address list for display; an invalid one yields no items. */
export function strictConvertInputToMailBoxDisplayItems(text: string): MailBoxDisplayItem[] {
  return (parseMailBoxList(text) ?? []).map(convertMailBoxToMailBoxDisplayItem);
}

/**
 * Reads an address list for display; an invalid one yields one item that the caller has to check.
 */
export function convertInputToMailBoxDisplayItems(
  text: string,
  separators?: readonly string[],
): MailBoxDisplayItem[] {
  if (text === '') return [];
  const mailBoxes = parseMailBoxList(text, separators);
  if (!mailBoxes) return [{ addr: text.trim(), name: '' }];
  return mailBoxes.map(convertMailBoxToMailBoxDisplayItem);
}

const entrySeparators = [',', '，', ';', '；', '\n', '\r'];

/**
 * Reads what a user types or pastes for several people. Each text between two addresses that is none
 * becomes an item that the caller has to check.
 */
export function readEnteredMailboxes(text: string): MailBoxDisplayItem[] {
  const read = (piece: string) =>
    parseMailBoxList(piece, entrySeparators)?.map(convertMailBoxToMailBoxDisplayItem);
  // A comma or a tab can be part of an entry, unlike the end of a line.
  return (
    read(text) ??
    splitMailboxInput(text, entrySeparators.slice(2)).flatMap(
      (line) =>
        read(line) ??
        splitMailboxInput(line).flatMap((piece) => read(piece) ?? { addr: piece, name: '' }),
    )
  );
}
