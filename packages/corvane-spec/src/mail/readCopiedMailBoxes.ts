import { foldText } from '../foldText.ts';
import type { MailBox } from './mailBox.ts';
import { isValidRecipientAddress } from './parseAddr.ts';
import { splitMailboxInput } from './splitMailboxInput.ts';

const commas = [',', '，'];

/**
 * Reads addresses as other programs copy them: `ann@x.com <ann@x.com>`, `Lee, Ann <ann@x.com>`,
 * `Ann Lee (ann@x.com)`, or rows of a table with a name and an address. `readList` reads those that are
 * written by the rules. Returns null if any entry is no address.
 */
export function readCopiedMailBoxes(
  text: string,
  separators: readonly string[],
  readList: (text: string) => MailBox[] | null,
): MailBox[] | null {
  const mailBoxes: MailBox[] = [];
  const hardSeparators = separators.filter((separator) => !commas.includes(separator));
  for (const part of splitMailboxInput(text, hardSeparators)) {
    const row = readRow(part);
    if (row) mailBoxes.push(row);
    let surname = '';
    for (const entry of row ? [] : splitMailboxInput(part, commas)) {
      const found = readList(entry) ?? readEntry(entry);
      if (surname) {
        const person = found?.[0];
        if (!person?.name || areTwoPeople(surname, person)) return null;
        mailBoxes.push({ addr: person.addr, name: `${surname}, ${person.name}` });
        surname = '';
      } else if (found) mailBoxes.push(...found);
      else if (/^[^@:<>()"]+$/.test(entry)) surname = entry;
      else return null;
    }
    if (surname) return null;
  }
  return mailBoxes.length > 0 ? mailBoxes : null;
}

/** "Mei Tanaka, Jonas Adeyemi <jonas@x.com>", unlike "Amsel, Ruth" or "García López, María José <mgarcia@x.com>". */
function areTwoPeople(first: string, { name = '', addr }: MailBox): boolean {
  const isFullName = (text: string) =>
    /\S\s+\S{2}|[\p{sc=Han}\p{sc=Hang}\p{sc=Hira}\p{sc=Kana}]/u.test(text);
  const [localPart = ''] = foldText(addr).split('@');
  const isInAddress = foldText(first)
    .split(/\s+/)
    .some((word) => word.length > 2 && localPart.includes(word));
  return isFullName(first) && isFullName(name) && !isInAddress;
}

function readRow(part: string): MailBox | undefined {
  const [first = '', second = '', ...others] = part.split('\t').filter((cell) => cell.trim());
  if (others.length > 0 || first.includes('@') === second.includes('@')) return undefined;
  return first.includes('@') ? toMailBox(first, second) : toMailBox(second, first);
}

function readEntry(entry: string): MailBox[] | undefined {
  const [, name = '', addr = entry] =
    /^([^<>"]*)<([^<>]*)>$/.exec(entry) ?? /^([^()"]*)\(([^()]*)\)$/.exec(entry) ?? [];
  const mailBox = toMailBox(addr, name);
  return mailBox && [mailBox];
}

function toMailBox(text: string, name: string): MailBox | undefined {
  const addr = withoutQuotes(text.trim()).replace(/^mailto:/i, '');
  if (!isValidRecipientAddress(addr)) return undefined;
  const shownName = withoutQuotes(name.trim());
  // An address in the place of the name says nothing, or something wrong.
  return shownName && !shownName.includes('@') ? { addr, name: shownName } : { addr };
}

/** Some programs write names and addresses in single quotes. */
export const withoutQuotes = (text: string) => text.replace(/^'(.+)'$/s, '$1');
