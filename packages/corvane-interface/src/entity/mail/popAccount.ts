import type { ValueOf } from '../../utils/valueOf.ts';

/** The kind of an external mailbox: an ordinary one, or one of the Pallwick messenger. */
export const PopAccountTypes = { Normal: '0', Pallwick: '4' } as const;
export type PopAccountTypes = ValueOf<typeof PopAccountTypes>;

/** How mail is sent as an external address: by the server for its domain, by another, or never. */
export const PopSendTypes = { Default: '0', SMTP: '1', Forbidden: '2' } as const;
export type PopSendTypes = ValueOf<typeof PopSendTypes>;
