/*
 * Turns contact files into cards and contacts back into files. Text that starts with BEGIN:VCARD
 * is cut into cards for readVCard; other text goes to parseContactTable, whose rows are looked up
 * by lower-case column name. Both paths pass extra fields through collectFields, which drops empty
 * values and turns dates into their stored JSON form. The writers undo this with writeField, so
 * readDate and writeDate must agree on that form.
 */
import { ContactExtraFieldNames } from 'corvane-interface';
import type { Contact } from './ContactBook.ts';
import { parseContactTable } from './contactTables.ts';

export type ContactCard = Omit<Contact, 'id' | 'folderIds'>;

const extraFields: string[] = Object.values(ContactExtraFieldNames);
const nameColumns = ['name', 'email', 'firstName', 'middleName', 'lastName'] as const;
/** The vCard property of each extra field that the format knows. */
const vCardProperties = {
  mobilePhone: 'TEL;TYPE=CELL',
  workPhone: 'TEL;TYPE=WORK',
  homePhone: 'TEL;TYPE=HOME',
  title: 'TITLE',
  birthday: 'BDAY',
  homepage: 'URL',
  note: 'NOTE',
  anniversary: 'X-ANNIVERSARY',
  workEmail: 'X-WORK-EMAIL',
  homeEmail: 'X-HOME-EMAIL',
  businessAddress: 'LABEL;TYPE=WORK',
  homeAddress: 'LABEL;TYPE=HOME',
};

/** Reads vCards, or a CSV table whose header names the columns. Nothing for any other text. */
export function readContactFile(text: string): ContactCard[] | undefined {
  if (/^\s*BEGIN:VCARD/i.test(text)) {
    const cards = text
      .trimStart()
      .split(/^BEGIN:VCARD/im)
      .slice(1);
    // One card without its END line makes the whole text unreadable, so a file that was cut off is
    // not read in part.
    return cards.every((card) => /^END:VCARD/im.test(card)) ? cards.map(readVCard) : undefined;
  }
  return parseContactTable(text)?.map((row) => {
    const cell = (column: string) => row.get(column.toLowerCase());
    const [name, email = '', firstName, middleName, lastName] = nameColumns.map(cell);
    return {
      email,
      firstName,
      middleName,
      lastName,
      name: name ?? [firstName, lastName].filter(Boolean).join(' '),
      fields: collectFields(extraFields, cell),
    };
  });
}

/** Contacts keep a date as a record, files as "1990-05-07". */
const dateFields: string[] = [ContactExtraFieldNames.Birthday, ContactExtraFieldNames.Anniversary];

/**
 * Takes “19900507” and “1990-05-07” alike, also with a time after it, and gives
 * {"y":1990,"m":5,"d":7}. Text that does not start with such a date is kept as it is.
 */
function readDate(text: string): string {
  const [, y, m, d] = /^(\d{4})-?(\d\d)-?(\d\d)(?!\d)/.exec(text) ?? [];
  return y ? JSON.stringify({ y: Number(y), m: Number(m), d: Number(d) }) : text;
}

/**
 * Matches the keys only in the order y, m, d and without spaces, as readDate writes them. Any
 * other stored text goes out unchanged.
 */
function writeDate(stored: string): string {
  const [, y = '', m = '', d = ''] = /^{"y":(\d+),"m":(\d+),"d":(\d+)}$/.exec(stored) ?? [];
  return y ? [y.padStart(4, '0'), m.padStart(2, '0'), d.padStart(2, '0')].join('-') : stored;
}

const writeField = (field: string, value = '') =>
  dateFields.includes(field) ? writeDate(value) : value;

/**
 * Leaves out fields without a value, so that when several results are spread together, a later one
 * replaces an earlier one only where it has something.
 */
function collectFields<Field extends string>(
  fields: Field[],
  read: (field: Field) => string | undefined,
) {
  const entries = fields.flatMap((field) => {
    const value = read(field);
    return value ? [[field, dateFields.includes(field) ? readDate(value) : value]] : [];
  });
  return Object.fromEntries(entries);
}

/** Older programs write every byte of a letter outside ASCII as "=C3". */
function decodeQuotedPrintable(line: string): string {
  if (!/^[^:]*QUOTED-PRINTABLE/i.test(line)) return line;
  const charset = /^[^:]*CHARSET="?([\w-]+)/i.exec(line)?.[1] ?? 'utf-8';
  // A whole run of bytes is decoded at once because one letter can span several: =E5=BC=A0 is the
  // single letter 张 in UTF-8.
  return line.replace(/(?:=[0-9A-F]{2})+/gi, (bytes) =>
    new TextDecoder(charset).decode(Buffer.from(bytes.replaceAll('=', ''), 'hex')),
  );
}

function readVCard(card: string): ContactCard {
  // Folded lines and quoted-printable soft breaks are joined before the split, or the rest of a
  // value would be lost as a line of its own. Decoding waits until after it, since a decoded
  // =0D=0A would otherwise cut the value in two.
  const lines = card
    .replace(/\r?\n[ \t]/g, '')
    .replace(/^[^:\r\n]*QUOTED-PRINTABLE[^:]*:(?:.*=\r?\n)+/gim, (text) =>
      text.replace(/=\r?\n/g, ''),
    )
    .split(/\r?\n/)
    // Some programs group related properties: "item1.EMAIL".
    .map((line) => decodeQuotedPrintable(line.replace(/^[\w-]+\.(?=[\w-]+[;:])/, '')));
  // “TEL;TYPE=CELL” becomes a pattern for TEL with CELL anywhere before the colon, so
  // “TEL;CELL;VOICE:138” gives “138”. The lookahead keeps N from matching NOTE.
  const rawAll = (property: string) => {
    const [name, type = ''] = property.split(';TYPE=');
    const pattern = new RegExp(`^${name}(?=[;:])[^:]*${type}[^:]*:`, 'i');
    return lines.filter((line) => pattern.test(line)).map((line) => line.replace(pattern, ''));
  };
  const raw = (property: string) => rawAll(property)[0];
  const decode = (value?: string) =>
    value?.replace(/\\(.)/g, (_, letter) => (/n/i.test(letter) ? '\n' : letter)).trim();
  // Splits at semicolons that are not escaped and unescapes afterwards: “IBM\; Ltd;Accounting”
  // gives “IBM; Ltd” and “Accounting”. Empty parts stay as undefined so that the others keep their
  // positions.
  const decodeParts = (value = '') =>
    Array.from(
      `;${value}`.matchAll(/;((?:\\.|[^\\;])*)/g),
      ([, part]) => decode(part) || undefined,
    );
  const [lastName, firstName, middleName] = decodeParts(raw('N'));
  // The organisation comes first, and then its units.
  const [companyName, ...units] = decodeParts(raw('ORG'));
  const organisation = { companyName, department: units.filter(Boolean).join(', ') };
  const fields = Object.keys(vCardProperties) as (keyof typeof vCardProperties)[];
  const [email, ...otherEmails] = rawAll('EMAIL').map(decode);
  const [workEmail] = rawAll('EMAIL;TYPE=WORK').map(decode);
  const homeEmail = otherEmails.find((each) => each !== workEmail);
  const toAddress = (address?: string) => decodeParts(address).filter(Boolean).join(', ');
  const isHome = (address: string) => address !== raw('ADR;TYPE=WORK');
  const others = {
    homeEmail,
    workEmail: workEmail === email ? undefined : workEmail,
    businessAddress: toAddress(raw('ADR;TYPE=WORK')),
    homeAddress: toAddress(rawAll('ADR').find(isHome)),
  };
  // Later entries win: an X-HOME-EMAIL or LABEL value replaces what was worked out from EMAIL and
  // ADR.
  return {
    firstName,
    middleName,
    lastName,
    name: decode(raw('FN')) ?? '',
    email: email ?? '',
    fields: {
      ...collectFields(
        ['homeEmail', 'workEmail', 'businessAddress', 'homeAddress'],
        (field) => others[field],
      ),
      ...collectFields(['companyName', 'department'], (field) => organisation[field]),
      ...collectFields(fields, (field) => decode(raw(vCardProperties[field]))),
    },
  };
}

export function writeCsv(contacts: readonly Contact[]): string {
  const rows = contacts.map((contact) => [
    ...nameColumns.map((column) => contact[column]),
    ...extraFields.map((field) => writeField(field, contact.fields[field])),
  ]);
  // Quoting each cell lets it hold commas and line breaks. A missing value becomes an empty cell,
  // which keeps the columns in line with the header.
  return [[...nameColumns, ...extraFields], ...rows]
    .map((row) => `${row.map((cell = '') => `"${cell.replaceAll('"', '""')}"`).join(',')}\r\n`)
    .join('');
}

export function writeVCards(contacts: readonly Contact[]): string {
  // Line breaks are replaced last, or the backslash of “\n” would itself be escaped.
  const encode = (value = '') => value.replace(/[\\,;]/g, '\\$&').replace(/\r?\n/g, '\\n');
  const lines = contacts.flatMap(({ name, email, firstName, middleName, lastName, fields }) => [
    'BEGIN:VCARD',
    'VERSION:3.0',
    `FN:${encode(name)}`,
    `N:${[lastName, firstName, middleName].map((part) => encode(part)).join(';')};;`,
    ...(email ? [`EMAIL:${encode(email)}`] : []),
    ...(fields.companyName || fields.department
      ? [`ORG:${encode(fields.companyName)};${encode(fields.department)}`]
      : []),
    ...Object.entries(vCardProperties).flatMap(([field, property]) =>
      fields[field] ? `${property}:${encode(writeField(field, fields[field]))}` : [],
    ),
    'END:VCARD',
  ]);
  return lines.map((line) => `${line}\r\n`).join('');
}
