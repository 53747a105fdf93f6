import type { ValueOf } from '../utils/valueOf.ts';

/** How strictly spam is filtered. The values do not follow the order of the levels. */
export const AntiSpamLevel = { Low: '0', Medium: '3', High: '1', Strict: '2' } as const;
export type AntiSpamLevel = ValueOf<typeof AntiSpamLevel>;

/** What happens to spam. */
export const SpamAction = { KeepInSpamBox: 'reserve', Delete: 'delete' } as const;
export type SpamAction = ValueOf<typeof SpamAction>;
