import type { Mailbox } from '../mailbox/openMailbox.ts';

const eraRecord = 'syncEra';

/** Writes the key with which a client requests everything after a position. */
export function toSyncKey(mailbox: Mailbox, position: number): string {
  return `${eraOf(mailbox)}.${position}`;
}

/** The position of a sync key; nothing for a first key, or one from before `startNewEra`. */
export function positionOf(mailbox: Mailbox, syncKey: string): number | undefined {
  const [era, position] = syncKey.split('.');
  return era === eraOf(mailbox) ? Number(position) : undefined;
}

/** Makes every sync key worthless, so that clients read all lists again. */
export function startNewEra(mailbox: Mailbox): void {
  mailbox.records.write(eraRecord, `${Number(eraOf(mailbox)) + 1}`);
}

function eraOf({ records }: Mailbox): string {
  return String(records.read(eraRecord) ?? 1);
}
