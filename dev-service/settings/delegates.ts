import type { SharedMember } from 'corvane-request-routes';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { ServiceContext } from '../ServiceContext.ts';
import { defineRecord } from './defineRecord.ts';

const delegates = defineRecord<SharedMember[]>('delegates', []);

/** The accepted grants that a member has received; `value` and `name` are the owner's. */
export const sharedWithMe = defineRecord<SharedMember[]>('sharedWithMe', []);

export const readDelegates = delegates.read;

const canSignIn = ({ status, relationships }: SharedMember) =>
  status === 'APPROVED' && relationships.includes('LOGIN');

/** Who may sign in to a mailbox beside its owner. */
export const readSignInDelegates = (owner: Mailbox) =>
  delegates
    .read(owner)
    .filter(canSignIn)
    .map(({ value }) => value);

/** Stores an owner's grants, and keeps each member's side in step. */
export function writeDelegates(
  { mailboxOf, tokens }: Pick<ServiceContext, 'mailboxOf' | 'tokens'>,
  owner: Mailbox,
  members: SharedMember[],
): void {
  const { email, displayName: name } = owner.account;
  for (const { value } of [...delegates.read(owner), ...members]) {
    const mailbox = mailboxOf(value);
    if (!mailbox) continue;
    const granted = members
      .filter((member) => member.value === value && member.status === 'APPROVED')
      .map((grant) => ({ ...grant, value: email, name }));
    sharedWithMe.update(mailbox, (all) => [
      ...all.filter((grant) => grant.value !== email),
      ...granted,
    ]);
  }
  const before = readSignInDelegates(owner);
  delegates.write(owner, members);
  const now = new Set(readSignInDelegates(owner));
  for (const delegate of before) if (!now.has(delegate)) tokens.revokeDelegate(email, delegate);
}
