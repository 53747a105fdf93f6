/*
 * Reads an uploaded recipient sheet, keeps it as a record, and turns one mail into a mail per row.
 * The upload step parses and checks the cells, and gives out a file id only when there are no
 * errors; that id loads the sheet again later. Reading the rows pairs the file names in a cell
 * with the sheet's personal files, and personalising fills the `${name}` variables of subject and
 * body from the row's cells.
 */
import { isUtf8 } from 'node:buffer';
import { randomUUID } from 'node:crypto';
import type { RequestResponse } from 'corvane-request-routes';
import { parseAddr } from 'corvane-spec';
import { decode, encode } from 'html-entities';
import { z } from 'zod';
import type { MailAttachment, NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';

export const personalFile = z.object({
  fileId: z.string(),
  fileName: z.string(),
  size: z.number(),
});

const storedSheet = z.object({
  rcptColumnName: z.string(),
  attachmentColumnName: z.string().optional(),
  header: z.array(z.string()),
  rows: z.array(z.array(z.string())),
  files: z.array(personalFile).default([]),
});

export type Sheet = z.output<typeof storedSheet>;
export type SheetRow = ReturnType<typeof readRows>[number];

/** Parses and checks a sheet (.xlsx or .csv), and keeps it unless it has errors. */
export async function takeSheet(
  mailbox: Mailbox,
  file: File,
  expected: { rcptColumnName: string; attachmentColumnName?: string; variables: string[] },
): Promise<RequestResponse<'MailMergeUploadFile'>> {
  // A parser that throws and a file that isn't a workbook both end as undefined, and so give the
  // same error.
  const cells = await readCells(file).catch(() => undefined);
  if (!cells) return { errors: ['The file is not a readable .xlsx or .csv sheet.'], warnings: [] };
  // Blank rows are dropped first, so the header is the first row that holds any text. A sheet
  // without text gets an empty header instead of undefined.
  const [header = [], ...rows] = cells.filter((row) => row.some(Boolean));
  const { rcptColumnName, attachmentColumnName, variables } = expected;
  const columns = header.map((name, index) => {
    const data = rows.map((row) => row[index] ?? '');
    const errorValues =
      name === rcptColumnName ? data.filter((cell) => parseAddr(cell).isErr()) : [];
    const errorMessages = errorValues.length > 0 ? ['Some email addresses are not valid.'] : [];
    return { name, data, errorMessages, errorValues };
  });
  // Serves errors and warnings alike: a missing recipient or attachment column blocks the sheet, a
  // missing variable doesn't. Names that aren't set are skipped.
  const describeMissing = (names: (string | undefined)[]) =>
    names.flatMap((name) =>
      !name || header.includes(name) ? [] : `The column “${name}” is missing.`,
    );
  const errors = [
    ...describeMissing([rcptColumnName, attachmentColumnName]),
    ...(rows.length === 0 ? ['The sheet has no recipients.'] : []),
    ...columns.flatMap(({ errorMessages }) => errorMessages),
  ];
  const emails = columns[header.indexOf(rcptColumnName)]?.data ?? [];
  const hasRepeats = new Set(emails.map((email) => email.toLowerCase())).size < emails.length;
  const warnings = [
    ...describeMissing(variables),
    ...(hasRepeats ? ['Some recipients are listed more than once, and get a mail per row.'] : []),
  ];
  // The columns go back even with errors, so the rejected cells are in `errorValues`, but nothing
  // is stored and there is no `fileId`.
  if (errors.length > 0) return { columns, warnings, errors };

  const sheet = { rcptColumnName, attachmentColumnName, header, rows, files: [] };
  return { fileId: storeSheet(mailbox, sheet), columns, warnings, errors };
}

/** A stored sheet never changes: matching files to it stores another one. */
export function storeSheet({ records }: Mailbox, sheet: Sheet): string {
  const fileId = randomUUID();
  records.write(`mailMerge:${fileId}`, sheet);
  return fileId;
}

export function loadSheet({ records }: Mailbox, fileId: string): Sheet {
  // A missing record and one of another shape end alike, since `safeParse` yields no data for
  // either instead of throwing.
  const { data: sheet } = storedSheet.safeParse(records.read(`mailMerge:${fileId}`));
  if (!sheet) throw new ServiceRefusal('mailMerge.sheetNotFound', 'Please upload the sheet again.');
  return sheet;
}

/** A row names its files in one cell, separated by semicolons or line breaks. */
export function readRows({ rows, header, rcptColumnName, attachmentColumnName, files }: Sheet) {
  // When two files share a name, the later one replaces the earlier.
  const filesByName = new Map(files.map((file) => [file.fileName, file]));
  return rows.map((row) => {
    const cell = (name: string) =>
      header.includes(name) ? (row[header.indexOf(name)] ?? '') : undefined;
    // Without an attachment column, or with one that the header lacks, the row simply names no
    // files.
    const listed = (attachmentColumnName && cell(attachmentColumnName)) ?? '';
    // `a.pdf; b.pdf;a.pdf;` gives `a.pdf` and `b.pdf`: the set drops the repeat, and the filter
    // drops the empty text after the last semicolon.
    const names = [...new Set(listed.split(/[;；\n]/).map((name) => name.trim()))].filter(Boolean);
    return {
      cell,
      rcpt: cell(rcptColumnName) ?? '',
      files: names.flatMap((name) => filesByName.get(name) ?? []),
      missingNames: names.filter((name) => !filesByName.has(name)),
    };
  });
}

/** The subject and body with a row's values. A value is always text, never markup or a header. */
export function fillIn(mail: Pick<NewMail, 'subject' | 'body' | 'isHtml'>, { cell }: SheetRow) {
  const fill = (
    text: string,
    write: (value: string) => string,
    readName = (name: string) => name,
  ) =>
    text.replace(/\$\{([^{}]+)\}/g, (variable, name: string) => {
      // In an HTML body, `First&nbsp;Name` is decoded to a non-breaking space, which must become a
      // plain one to match the column `First Name`. An unknown column leaves the variable as it
      // stands, while an empty cell replaces it with nothing.
      const value = cell(readName(name).replaceAll('\u00a0', ' ').trim());
      return value === undefined ? variable : write(value);
    });
  // Encoding has to come first, or it would escape the inserted line breaks as well.
  const toHtml = (value: string) => encode(value).replace(/\r?\n/g, '<br>');
  return {
    subject: fill(mail.subject, (value) => value.replace(/[\r\n]+/g, ' ')),
    body: mail.isHtml ? fill(mail.body, toHtml, decode) : fill(mail.body, String),
  };
}

/** One mail per row of the sheet, with its variables filled in and its own files attached. */
export function personalise(mailbox: Mailbox, mail: NewMail, fileId: string): NewMail[] {
  // Throws if the upload is gone. The whole list is built before it is returned, so one missing
  // file stops the merge for all rows.
  const attach = ({ fileId: location, fileName: name, size }: Sheet['files'][number]) => {
    const fileId = findUpload(mailbox, location);
    return { id: `f${fileId}`, name, size, fileId } satisfies MailAttachment;
  };
  return readRows(loadSheet(mailbox, fileId)).map((row) => ({
    ...mail,
    ...fillIn(mail, row),
    to: [{ name: '', email: row.rcpt }],
    cc: [],
    bcc: [],
    messageId: mail.messageId.replace('<', `<${randomUUID()}.`),
    attachments: [...mail.attachments, ...row.files.map(attach)],
  }));
}

export function findUpload({ files }: Mailbox, location: string): number {
  const fileId = files.findUpload(location);
  if (fileId !== undefined) return fileId;
  throw new ServiceRefusal('mailMerge.fileNotFound', 'Please upload the personal files again.');
}

async function readCells(file: File): Promise<string[][] | undefined> {
  const content = Buffer.from(await file.arrayBuffer());
  // The file's name picks the parser: `.csv` in any case is read as text, and everything else has
  // to be a workbook.
  const rows: unknown[][] | undefined = /\.csv$/i.test(file.name)
    ? (await import('../people/parseCsv.ts')).parseCsv(decodeTable(content))
    : await readWorkbook(content);
  // Missing cells become empty text and the others are trimmed, so a row of mere spaces counts as
  // blank in `takeSheet`.
  return rows?.map((row) => row.map((cell) => `${cell ?? ''}`.trim()));
}

/** Spreadsheet programs for Windows write its old encoding, unless they are told otherwise. */
function decodeTable(content: Buffer): string {
  // UTF-8 has to be tested first, because windows-1252 would decode its bytes without complaint,
  // and turn `é` into two characters.
  const charset = isUtf8(content) ? 'utf-8' : 'windows-1252';
  return new TextDecoder(charset).decode(content);
}

/** The first worksheet, as its cells are displayed. */
async function readWorkbook(content: Buffer) {
  // The reader would take any text for a sheet, and a workbook is a zip archive.
  if (content.toString('latin1', 0, 2) !== 'PK') return undefined;
  const { read, utils } = await import('@e965/xlsx');
  const [sheet] = Object.values(read(content, { sheets: 0, dense: true }).Sheets);
  // `header: 1` returns rows as arrays instead of objects, and `defval` fills gaps so that cells
  // keep their column's index.
  return sheet && utils.sheet_to_json<unknown[]>(sheet, { header: 1, raw: false, defval: '' });
}
