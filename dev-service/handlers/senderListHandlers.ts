/*
 * Keeps two lists of senders per mailbox, with `isWhite` choosing between them in every request.
 * Adding goes through `addSenders`; deleting and clearing write a whole replacement list.
 */
import { z } from 'zod';
import { addSenders, except, readSenderList, writeSenderList } from '../settings/senderLists.ts';
import { flag, type Handlers, handler, jsonText } from './Handler.ts';

const addresses = z.array(z.string());
const addressOrDomain = z.string().regex(/^([^\s@]*@)?[^\s@]+\.[^\s@]+$/);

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
      writeSenderList(mailbox, isWhite, except(readSenderList(mailbox, isWhite), addresses)),
  ),

  SettingsAntiSpamClearBlackWhiteList: handler({ isWhite: flag }, ({ isWhite }, { mailbox }) =>
    writeSenderList(mailbox, isWhite, []),
  ),
};
