import { convertMailboxToDisplayString, parseMailBoxList, splitMailboxInput } from 'corvane-spec';
import { convertInputToMailBoxDisplayItems, type MailBoxDisplayItem } from 'corvane-utils';

/** How a field reads text; without separators the usual ones count. */
export interface MailboxInputRules {
  inputSeparators?: readonly string[];
  /** Reads a text in place of the usual way. */
  parseInput?: (text: string, separators?: readonly string[]) => MailBoxDisplayItem[];
}

/** The text in which a mailbox is edited: a name that only repeats the address would outlive it. */
export function getEditedText({ addr, name }: MailBoxDisplayItem): string {
  const isNamed = name !== addr.slice(0, addr.lastIndexOf('@'));
  return convertMailboxToDisplayString({ addr, name: isNamed ? name : '' });
}

/** Reads what a user typed; text that is no address becomes one mailbox for the caller to check. */
export function readTypedMailboxes(
  typed: string,
  { inputSeparators, parseInput }: MailboxInputRules,
  edited?: MailBoxDisplayItem,
): MailBoxDisplayItem[] {
  const text = typed.trim();
  if (text === '') return [];
  if (edited && text === getEditedText(edited)) return [edited];
  if (parseInput) return parseInput(text, inputSeparators);

  const isList = (part: string) => parseMailBoxList(part, inputSeparators) !== null;
  // Input methods write separators that only splitting knows, but a name may hold them too.
  const pieces = isList(text) ? [text] : splitMailboxInput(text, inputSeparators);
  const parts = pieces.every(isList) ? pieces : [text];
  return parts.flatMap((part) => convertInputToMailBoxDisplayItems(part, inputSeparators));
}

/** Whether the last character separates an entry from the next. A comma can also be part of a name. */
export function endsEntry(typed: string, separators?: readonly string[]): boolean {
  const text = typed.slice(0, -1).trim();
  const isSeparator = splitMailboxInput(`${typed}b`, separators).at(-1) === 'b';
  const isComma = /[,，]$/.test(typed);
  return isSeparator && text !== '' && (!isComma || parseMailBoxList(text, separators) !== null);
}

/** Reads pasted text; returns nothing when it is a fragment, better left in the field as text. */
export function readPastedMailboxes(
  text: string,
  { inputSeparators, parseInput }: MailboxInputRules,
): MailBoxDisplayItem[] | undefined {
  const isList = (part: string) => parseMailBoxList(part, inputSeparators) !== null;
  if (parseInput) {
    const items = parseInput(text, inputSeparators);
    return items.length > 1 || (items.length === 1 && isList(text)) ? items : undefined;
  }
  const pieces = splitMailboxInput(text, inputSeparators);
  if (pieces.length < 2 && !pieces.every(isList)) return undefined;
  const items = pieces.flatMap((piece) =>
    convertInputToMailBoxDisplayItems(piece, inputSeparators),
  );
  return items.length > 0 ? items : undefined;
}
