import {
  emailKey,
  isSameEmail,
  type Person,
  toPeople,
  toPerson,
  uniqueByEmail,
} from 'corvane-spec';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import type { IMailData } from '../../records.ts';
import type { SenderOption } from './senders.ts';

export interface ReplyRecipients {
  to: Person[];
  cc: Person[];
  bcc: Person[];
}

/** A mail of which only the author has to be known, as when it comes from a file. */
export type RepliedMail = Pick<IMailData, 'from'> & Partial<IMailData>;

/** An address that isn't the sender's stands without its name, which can be anybody's. */
function getReplyTo({ replyto, from, sender }: RepliedMail): Person[] {
  const isSender = ({ email }: Person) =>
    [from, sender].some((author) => isSameEmail(author?.email, email));
  return toPeople(replyto).map((to) => (isSender(to) ? to : { ...to, name: to.email }));
}

/** Who a mail asks to be replied to. */
export function resolveReplyMailToRecipients(mail: RepliedMail): Person[] {
  if (mail.replyto?.length) return getReplyTo(mail);
  const isSentOnBehalf = mail.clientExtraInfo?.['x-tervix-self-onbehalf'] === '1';
  return [toPerson(isSentOnBehalf ? mail.from : (mail.sender ?? mail.from))];
}

/**
 * A reply to the user's own mail goes to that mail's recipients, as a follow-up. What a web form or
 * shop has sent to the user in the user's own name goes to whom it asks for, such as the customer.
 */
export function resolveReplyRecipients(
  mail: RepliedMail,
  senders: readonly SenderOption[],
): ReplyRecipients {
  const isOwn = ({ email, displayEmail }: IMailData['from']) => {
    // The default sender is listed first, and once more if it is another person's mailbox.
    const identity = senders.findLast(({ from }) =>
      [email, displayEmail].some((address) => isSameEmail(address, from.email)),
    );
    return identity !== undefined && identity.type !== 'mailBehalf';
  };
  const isFromForm =
    mail.to?.length && mail.to.every(isOwn) && mail.replyto?.some((person) => !isOwn(person));
  const isFollowUp = isOwn(mail.from) && !isFromForm;
  const to = isFollowUp ? toPeople(mail.to) : resolveReplyMailToRecipients(mail);
  return { to, cc: [], bcc: [] };
}

/** Prefers the service's lists, since it knows the user's aliases. Never fails. */
export async function resolveReplyAllRecipients(
  deps: Pick<SdkDeps, 'requestClient' | 'getUserSettingField'>,
  mail: IMailData,
): Promise<ReplyRecipients> {
  const { mailId } = mail;
  const response = await deps.requestClient.request('MailGetReplyAllReceipients', { mailId });
  if (response.isErr() || !response.value) {
    return getReplyAllFieldsFromMailLocal(mail, await deps.getUserSettingField('loginEmail'));
  }
  const { to, cc, bcc } = response.value;
  const lists = { to: toPeople(to), cc: toPeople(cc), bcc: toPeople(bcc) };
  return fixRecipientsName(lists, resolveRecipientsNameMap(mail));
}

export function getReplyAllFieldsFromMailLocal(
  mail: IMailData,
  loginEmail: string,
): ReplyRecipients {
  const others = (people: IMailData['to']) =>
    toPeople(people).filter((user) => !isSameEmail(user.email, loginEmail));
  return {
    to: uniqueByEmail([...resolveReplyMailToRecipients(mail), ...others(mail.to)]),
    cc: uniqueByEmail(others(mail.cc)),
    bcc: [],
  };
}

/** The display names of a mail's people, by lower-case email address. */
export function resolveRecipientsNameMap(mail: IMailData): ReadonlyMap<string, string> {
  const people = [mail.to, mail.cc, mail.bcc, mail.from, mail.sender].flatMap((one) => one ?? []);
  return new Map([
    ...people.map(({ email, displayName }) => [emailKey(email), displayName] as const),
    ...getReplyTo(mail).map(({ email, name }) => [emailKey(email), name] as const),
  ]);
}

export function fixRecipientsName(
  { to, cc, bcc }: ReplyRecipients,
  names: ReadonlyMap<string, string>,
): ReplyRecipients {
  const rename = (user: Person) => ({
    ...user,
    name: names.get(emailKey(user.email)) || user.name,
  });
  return { to: to.map(rename), cc: cc.map(rename), bcc: bcc.map(rename) };
}
