import type { MailMergeSheet } from 'corvane-core-sdk';

/** A sheet that the service has accepted. */
export interface MergeSheet {
  fileId: string;
  fileName: string;
  /** The names of its columns. */
  fields: readonly string[];
  /** Their cells, in the order of `recipients`. */
  columns: ReadonlyMap<string, readonly string[]>;
  recipients: readonly string[];
  recipientNames: readonly string[];
  /** Whether its rows name personal files. */
  enableAttachmentForMailMerge: boolean;
  /** How many different files they name. */
  totalAttachmentCount: number;
}

/** In order of priority. */
const recipientNameColumnNames = [
  'Recipient name',
  'Full name',
  'Name',
  'name',
  '收件人姓名',
  '姓名',
];

const findColumn = ({ columns }: MailMergeSheet, wanted: string) =>
  columns?.find(({ name }) => name.trim() === wanted);

export function getRecipientNameColumnData(result: MailMergeSheet): string[] {
  return recipientNameColumnNames.map((name) => findColumn(result, name)).find(Boolean)?.data ?? [];
}

/** The personal files that the rows name, each once. */
export function listFileNames(result: MailMergeSheet, attachmentColumnName: string): string[] {
  const cells = findColumn(result, attachmentColumnName)?.data ?? [];
  const names = cells.flatMap((cell) => cell.split(/[;；\n]/)).map((name) => name.trim());
  return [...new Set(names.filter(Boolean))];
}

export function toMergeSheet(
  { file, result }: { file: File; result: MailMergeSheet & { fileId: string } },
  rcptColumnName: string,
  attachmentColumnName: string,
): MergeSheet {
  const totalAttachmentCount = listFileNames(result, attachmentColumnName).length;
  return {
    fileId: result.fileId,
    fileName: file.name,
    fields: [...new Set(result.columns?.map(({ name }) => name.trim()))].filter((name) =>
      /^[^{}]+$/.test(name),
    ),
    columns: new Map(result.columns?.map(({ name, data = [] }) => [name.trim(), data])),
    recipients: findColumn(result, rcptColumnName)?.data ?? [],
    recipientNames: getRecipientNameColumnData(result),
    enableAttachmentForMailMerge: totalAttachmentCount > 0,
    totalAttachmentCount,
  };
}
