/*
 * Keeps a mailbox's allowed and blocked senders as two plain lists under separate record names. A
 * list that was never written reads as empty, and stored data of another shape makes the read
 * throw. Nothing here compares the two lists.
 */
import { z } from 'zod';
import type { Mailbox } from '../mailbox/openMailbox.ts';

const addresses = z.array(z.string());

export const senderListRecord = (isWhite: boolean) => (isWhite ? 'whiteList' : 'blackList');

export const readSenderList = (mailbox: Mailbox, isWhite: boolean) =>
  addresses.parse(mailbox.records.read(senderListRecord(isWhite)) ?? []);

export function writeSenderList(mailbox: Mailbox, isWhite: boolean, list: readonly string[]) {
  mailbox.records.write(senderListRecord(isWhite), list);
  return {};
}

/** The list without the removed addresses, in whatever case they are written. */
export function except(list: readonly string[], removed: readonly string[]) {
  const excluded = new Set(removed.map((address) => address.toLowerCase()));
  return list.filter((address) => !excluded.has(address.toLowerCase()));
}

/**
 * New entries go first and replace older spellings: adding 'B' to 'a', 'b' gives 'B', 'a'.
 */
export function addSenders(
  mailbox: Mailbox,
  { isWhite, addresses }: { isWhite: boolean; addresses: string[] },
) {
  return writeSenderList(mailbox, isWhite, [
    ...addresses,
    ...except(readSenderList(mailbox, isWhite), addresses),
  ]);
}
