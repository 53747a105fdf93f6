import { z } from 'zod';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { flag, type Handlers, handler, jsonText } from './Handler.ts';

const addresses = z.array(z.string());
const addressOrDomain = z.string().regex(/^([^\s@]*@)?[^\s@]+\.[^\s@]+$/);

export const senderListRecord = (isWhite: boolean) => (isWhite ? 'whiteList' : 'blackList');

export const readSenderList = (mailbox: Mailbox, isWhite: boolean) =>
  addresses.parse(mailbox.records.read(senderListRecord(isWhite)) ?? []);

function writeList(mailbox: Mailbox, isWhite: boolean, list: readonly string[]) {
  mailbox.records.write(senderListRecord(isWhite), list);
  return {};
}

function except(list: readonly string[], removed: readonly string[]) {
  const excluded = new Set(removed.map((address) => address.toLowerCase()));
  return list.filter((address) => !excluded.has(address.toLowerCase()));
}

export function addSenders(
  mailbox: Mailbox,
  { isWhite, addresses }: { isWhite: boolean; addresses: string[] },
) {
  return writeList(mailbox, isWhite, [
    ...addresses,
    ...except(readSenderList(mailbox, isWhite), addresses),
  ]);
}

/** The blocked and the allowed senders, newest first. */
export const senderListHandlers: Handlers = {
  SettingsAntiSpamGetBlackWhiteList: handler({ isWhite: flag }, ({ isWhite }, { mailbox }) => ({
    blackWhiteList: readSenderList(mailbox, isWhite).map((displayEmail) => ({ displayEmail })),
  })),

  SettingsAntiSpamAddBlackWhiteList: handler(
    { isWhite: flag, address: addressOrDomain },
    ({ isWhite, address }, { mailbox }) => addSenders(mailbox, { isWhite, addresses: [address] }),
  ),

  SettingsAntiSpamDelBlackWhiteList: handler(
    { isWhite: flag, addresses: jsonText(addresses) },
    ({ isWhite, addresses }, { mailbox }) =>
      writeList(mailbox, isWhite, except(readSenderList(mailbox, isWhite), addresses)),
  ),

  SettingsAntiSpamClearBlackWhiteList: handler({ isWhite: flag }, ({ isWhite }, { mailbox }) =>
    writeList(mailbox, isWhite, []),
  ),
};
