import { ContactExtraFieldNames } from 'corvane-interface';
import { parse } from 'csv-parse/sync';
import type { Contact } from './ContactBook.ts';

export type ContactCard = Omit<Contact, 'id' | 'folderIds'>;

const extraFields: string[] = Object.values(ContactExtraFieldNames);
const nameColumns = ['name', 'email', 'firstName', 'middleName', 'lastName'] as const;

/** The vCard property of each extra field that the format knows. */
const vCardProperties = {
  mobilePhone: 'TEL;TYPE=CELL',
  workPhone: 'TEL;TYPE=WORK',
  homePhone: 'TEL;TYPE=HOME',
  companyName: 'ORG',
  title: 'TITLE',
  birthday: 'BDAY',
  homepage: 'URL',
  note: 'NOTE',
  anniversary: 'X-ANNIVERSARY',
  department: 'X-DEPARTMENT',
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
    return cards.every((card) => /^END:VCARD/im.test(card)) ? cards.map(readVCard) : undefined;
  }
  let table: string[][];
  try {
    table = parse(text, { skip_empty_lines: true, relax_column_count: true, trim: true });
  } catch {
    return undefined;
  }
  const [header = [], ...rows] = table;
  const normalize = (column: string) => column.toLowerCase().replace(/[^a-z]|address$/g, '');
  const columns = header.map(normalize);
  if (!columns.includes('email')) return undefined;
  return rows.map((row) => {
    const cell = (column: string) => row[columns.indexOf(normalize(column))] || undefined;
    const [name, email = '', firstName, middleName, lastName] = nameColumns.map(cell);
    return {
      ...{ email, firstName, middleName, lastName },
      name: name ?? [firstName, lastName].filter(Boolean).join(' '),
      fields: collectFields(extraFields, cell),
    };
  });
}

function collectFields<Field extends string>(
  fields: Field[],
  read: (field: Field) => string | undefined,
) {
  const entries = fields.map((field) => [field, read(field)]);
  return Object.fromEntries(entries.filter(([, value]) => value));
}

function readVCard(card: string): ContactCard {
  const lines = card.replace(/\r?\n[ \t]/g, '').split(/\r?\n/);
  const raw = (property: string) => {
    const [name, type = ''] = property.split(';TYPE=');
    const pattern = new RegExp(`^${name}(?=[;:])[^:]*${type}[^:]*:`, 'i');
    return lines.find((line) => pattern.test(line))?.replace(pattern, '');
  };
  const decode = (value?: string) =>
    value?.replace(/\\(.)/g, (_, letter) => (/n/i.test(letter) ? '\n' : letter)).trim();
  const [lastName, firstName, middleName] =
    raw('N')
      ?.split(/(?<!\\);/)
      .map(decode) ?? [];
  const fields = Object.keys(vCardProperties) as (keyof typeof vCardProperties)[];
  return {
    ...{ firstName, middleName, lastName },
    name: decode(raw('FN')) ?? '',
    email: decode(raw('EMAIL')) ?? '',
    fields: collectFields(fields, (field) => decode(raw(vCardProperties[field]))),
  };
}

export function writeCsv(contacts: readonly Contact[]): string {
  const rows = contacts.map((contact) => [
    ...nameColumns.map((column) => contact[column]),
    ...extraFields.map((field) => contact.fields[field]),
  ]);
  return [[...nameColumns, ...extraFields], ...rows]
    .map((row) => `${row.map((cell = '') => `"${cell.replaceAll('"', '""')}"`).join(',')}\r\n`)
    .join('');
}

export function writeVCards(contacts: readonly Contact[]): string {
  const encode = (value = '') => value.replace(/[\\,;]/g, '\\$&').replace(/\r?\n/g, '\\n');
  const lines = contacts.flatMap(({ name, email, firstName, middleName, lastName, fields }) => [
    'BEGIN:VCARD',
    'VERSION:3.0',
    `FN:${encode(name)}`,
    `N:${[lastName, firstName, middleName].map((part) => encode(part)).join(';')};;`,
    ...(email ? [`EMAIL:${encode(email)}`] : []),
    ...Object.entries(vCardProperties).flatMap(([field, property]) =>
      fields[field] ? `${property}:${encode(fields[field])}` : [],
    ),
    'END:VCARD',
  ]);
  return lines.map((line) => `${line}\r\n`).join('');
}
