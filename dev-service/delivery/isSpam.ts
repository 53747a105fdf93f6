import { AntiSpamLevel } from 'corvane-interface';
import { domainOf } from 'corvane-spec';
import type { NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { antiSpam } from '../settings/mailSettings.ts';
import { readSenderList } from '../settings/senderLists.ts';

const spamPhrases = ['you have won', 'act now', 'free gift', 'no credit check'];

/** How many of the phrases make a mail spam. */
const thresholds = {
  [AntiSpamLevel.Low]: 4,
  [AntiSpamLevel.Medium]: 3,
  [AntiSpamLevel.High]: 2,
  [AntiSpamLevel.Strict]: 1,
};

/** A listed address outranks a listed domain, and the white list outranks the black list. */
export function isSpam(mailbox: Mailbox, { from, subject, body }: NewMail): boolean {
  const email = from.email.toLowerCase();
  const isListed = (isWhite: boolean, entry: string) =>
    readSenderList(mailbox, isWhite).some(
      (listed) => listed.toLowerCase().replace(/^@/, '') === entry,
    );
  for (const entry of [email, domainOf(email)]) {
    if (isListed(true, entry)) return false;
    if (isListed(false, entry)) return true;
  }
  const text = `${subject} ${body}`.toLowerCase();
  const hits = spamPhrases.filter((phrase) => text.includes(phrase)).length;
  return hits >= thresholds[antiSpam.read(mailbox).antiSpamLevel];
}
