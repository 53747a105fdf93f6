import type { Person } from 'corvane-spec';

/** In bytes. */
export type SizeRange = { min?: number; max?: number };

export type RecipientsValue = { recipients: Person[]; mainAccountSensitive: boolean };

export type KeywordsValue = { keywords: string[]; caseSensitive: boolean };

export const RuleNameMaxLength = 200;

/** Every text contains a blank keyword, so a rule that kept one would match every mail. */
export const withoutBlanks = (keywords: readonly string[]) =>
  keywords.filter((keyword) => keyword.trim());

export const isReversed = ({ min, max }: SizeRange) =>
  min !== undefined && max !== undefined && min > max;

export const BytesPerKB = 1024;

export const toKB = (bytes: number | undefined) =>
  bytes === undefined ? undefined : Math.ceil(bytes / BytesPerKB);

/**
 * Names the form of a rule in the backups on this computer. What was typed for a new rule comes back
 * only in one that starts the same.
 */
export const getRuleBackupId = (
  generation: 'filterRule' | 'messageRule',
  { id, initial }: { id: string | undefined; initial: object },
) =>
  `${generation}:${id ?? JSON.stringify(initial, (name, value) => (name === 'key' ? undefined : value))}`;
