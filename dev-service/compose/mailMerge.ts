import { randomUUID } from 'node:crypto';
import type { RequestResponse } from 'corvane-request-routes';
import { parseAddr } from 'corvane-spec';
import { encode } from 'html-entities';
import { z } from 'zod';
import type { NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';

const storedSheet = z.object({
  rcptColumnName: z.string(),
  header: z.array(z.string()),
  rows: z.array(z.array(z.string())),
});

/** Parses and checks a sheet (.xlsx or .csv), and keeps it unless it has errors. */
export async function takeSheet(
  { records }: Mailbox,
  file: File,
  expected: { rcptColumnName: string; attachmentColumnName?: string; variables: string[] },
): Promise<RequestResponse<'MailMergeUploadFile'>> {
  const cells = await readCells(file).catch(() => undefined);
  if (!cells) return { errors: ['The file is not a readable .xlsx or .csv sheet.'], warnings: [] };
  const [header = [], ...rows] = cells.filter((row) => row.some(Boolean));
  const { rcptColumnName, attachmentColumnName, variables } = expected;
  const columns = header.map((name, index) => {
    const data = rows.map((row) => row[index] ?? '');
    const errorValues =
      name === rcptColumnName ? data.filter((cell) => parseAddr(cell).isErr()) : [];
    const errorMessages = errorValues.length > 0 ? ['Some email addresses are not valid.'] : [];
    return { name, data, errorMessages, errorValues };
  });
  const describeMissing = (names: (string | undefined)[]) =>
    names.flatMap((name) =>
      !name || header.includes(name) ? [] : `The column “${name}” is missing.`,
    );
  const errors = [
    ...describeMissing([rcptColumnName, attachmentColumnName]),
    ...(rows.length === 0 ? ['The sheet has no recipients.'] : []),
    ...columns.flatMap(({ errorMessages }) => errorMessages),
  ];
  const warnings = describeMissing(variables);
  if (errors.length > 0) return { columns, warnings, errors };

  const fileId = randomUUID();
  records.write(`mailMerge:${fileId}`, { rcptColumnName, header, rows });
  return { fileId, columns, warnings, errors };
}

/** One mail per row of the sheet, with its variables filled in. */
export function personalise({ records }: Mailbox, mail: NewMail, fileId: string): NewMail[] {
  const { data: sheet } = storedSheet.safeParse(records.read(`mailMerge:${fileId}`));
  if (!sheet) throw new ServiceRefusal('mailMerge.sheetNotFound', 'Please upload the sheet again.');
  return sheet.rows.map((row) => {
    const cell = (name: string) => row[sheet.header.indexOf(name)];
    const fill = (text: string, write: (value: string) => string) =>
      text.replace(/\$\{([^{}]+)\}/g, (variable, name: string) => write(cell(name) ?? variable));
    return {
      ...mail,
      to: [{ name: '', email: cell(sheet.rcptColumnName) ?? '' }],
      cc: [],
      bcc: [],
      messageId: mail.messageId.replace('<', `<${randomUUID()}.`),
      subject: fill(mail.subject, String),
      body: fill(mail.body, mail.isHtml ? (value) => encode(value) : String),
    };
  });
}

async function readCells(file: File): Promise<string[][]> {
  const content = Buffer.from(await file.arrayBuffer());
  const rows: unknown[][] = /\.csv$/i.test(file.name)
    ? (await import('csv-parse/sync')).parse(content, { bom: true, relaxColumnCount: true })
    : await (await import('read-excel-file/node')).readSheet(content);
  return rows.map((row) => row.map((cell) => `${cell ?? ''}`.trim()));
}
