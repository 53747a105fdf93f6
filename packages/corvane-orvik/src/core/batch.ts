import type { Fields, SentValue } from './values.ts';

/** A logged event with the fields that travel. */
export type EventRecord = Record<string, NonNullable<SentValue>>;

export function encodeFields(fields: Fields): string {
  let text = '';
  for (const key in fields) {
    text += `${text && '&'}${encodeURIComponent(key)}=${encodeURIComponent(String(fields[key]))}`;
  }
  return text;
}

const decodeFields = (text: string): Record<string, string> =>
  Object.fromEntries(
    text
      .split('&')
      .filter(Boolean)
      .map((pair) => {
        const [key = '', value = ''] = pair.split('=').map(decodeURIComponent);
        return [key, value];
      }),
  );

/** The common fields and then each record, as queries with semicolons between them. */
export const joinBatch = (common: string, records: readonly string[]): string =>
  [common, ...records].join(';');

/** What the receiving end reads: one flat record for each event. */
export function decodeBatch(text: string): Record<string, string>[] {
  const [common = '', ...records] = text.split(';');
  return records.map((record) => ({ ...decodeFields(common), ...decodeFields(record) }));
}
