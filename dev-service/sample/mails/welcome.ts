/*
 * Makes a plain-text greeting for the given account, of which it reads only the display name and
 * the address. Because `isPlain` is set, the name goes into the text without HTML escaping. The
 * mail is dated ten days back.
 */
import { SystemFolder } from '../../mailbox/folders.ts';
import type { Mailbox } from '../../mailbox/openMailbox.ts';
import { clara } from '../people.ts';
import type { SampleMail } from '../SampleMail.ts';

/** The one mail of a new colleague. */
export function welcome({ account }: Pick<Mailbox, 'account'>): SampleMail {
  const name = account.displayName;
  return {
    folderId: SystemFolder.Inbox,
    from: clara,
    to: [{ name, email: account.email }],
    subject: 'Welcome to Northmere',
    hoursAgo: 240,
    isPlain: true,
    body: `Hello ${name},\n\nthis is your new mailbox. Write to me if anything is missing.\n\nClara\n`,
  };
}
