import { decode } from 'html-entities';

/** A record as the web-mail server writes it: with its summary in HTML's character references. */
export type WithEncodedSummary<Item> = Omit<Item, 'summary'> & { encSummary: string };

/** The record with its summary as plain text. */
export function decodeSummary<Item extends object>({
  encSummary,
  ...rest
}: WithEncodedSummary<Item>) {
  return { ...rest, summary: decodePreserveUndefined(encSummary) };
}

/** Decodes HTML's character references; an absent text stays absent. */
export function decodePreserveUndefined(text: string): string;
export function decodePreserveUndefined(text: string | undefined): string | undefined;
export function decodePreserveUndefined(text: string | undefined): string | undefined {
  return text === undefined ? undefined : decode(text);
}
