import { type Person, parseAddr } from 'corvane-spec';

/** In bytes. */
export type SizeRange = { min?: number; max?: number };

export type RecipientsValue = { recipients: Person[]; mainAccountSensitive: boolean };

export type KeywordsValue = { keywords: string[]; caseSensitive: boolean };

export const RuleNameMaxLength = 200;

export const isValidEmail = (email: string) => parseAddr(email).isOk();

export const isSameEmail = (one: string, other: string) =>
  one.trim().toLowerCase() === other.trim().toLowerCase();

/** Keeps the first entry of each email address, whatever its letter case. */
export const uniqueByEmail = <Entry extends { email: string }>(entries: readonly Entry[]) =>
  entries.filter(
    ({ email }, index) => entries.findIndex((other) => isSameEmail(other.email, email)) === index,
  );

/** Every text contains a blank keyword, so a rule that kept one would match every mail. */
export const withoutBlanks = (keywords: readonly string[]) =>
  keywords.filter((keyword) => keyword.trim());

export const isReversed = ({ min, max }: SizeRange) =>
  min !== undefined && max !== undefined && min > max;

export const BytesPerKB = 1024;

export const toKB = (bytes: number | undefined) =>
  bytes === undefined ? undefined : Math.ceil(bytes / BytesPerKB);
