/*
 * Holds the checks and the membership changes that the handlers for both kinds of group and the
 * member import share. The require functions throw a ServiceRefusal and so belong before any
 * change. Addresses are lowered by toPeople and compared by withoutPeople, and addMembers and
 * removeMembers combine these into one change to the store, whose result they return.
 */
import { domainOf, type Person } from 'corvane-spec';
import { z } from 'zod';
import { findByEmail, isInDirectory } from '../directory/directory.ts';
import { type Call, jsonText } from '../handlers/Handler.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { MailGroup, Member } from './MailGroupStore.ts';
import { sendSystemMail } from './sendSystemMail.ts';

/**
 * A rough check: one @ with text on both sides, a dot in the part after it, and no spaces.
 */
export const emailAddress = z.string().regex(/^[^\s@]+@[^\s@]+\.[^\s@]+$/);
export const emailList = jsonText(z.array(emailAddress));

export const isAdmin = ({ admins }: MailGroup, { mailbox }: Call) =>
  Boolean(findByEmail(admins, mailbox.account.email));

export const isMember = ({ members }: MailGroup, { mailbox }: Call) =>
  Boolean(findByEmail(members, mailbox.account.email));

export function requireAdministered(call: Call, address: string): MailGroup {
  const group = call.mailGroups.require(address);
  if (isAdmin(group, call)) return group;
  throw new ServiceRefusal('mailGroup.forbidden', 'Only administrators may change this group.');
}

/**
 * The address must be in the user's own domain and must not belong to a group, an account or the
 * directory.
 */
export function requireFreeAddress({ mailGroups, accounts, mailbox }: Call, email: string): void {
  const domain = domainOf(mailbox.account.email);
  if (domainOf(email) !== domain) {
    throw new ServiceRefusal('mailGroup.foreignDomain', 'The address must end in @{0}.', domain);
  }
  if (mailGroups.find(email) || accounts.find(email) || isInDirectory(email)) {
    throw new ServiceRefusal('mailGroup.addressTaken', '{0} is in use already.', email);
  }
}

/** Names each distinct email address as the directory does. */
export function toPeople({ directory, mailGroups }: Call, emails: readonly string[]): Person[] {
  // Groups are included because a group's address can stand in a list of people. An address found
  // in neither source gets an empty name.
  const names = new Map(
    [...directory.staff(), ...mailGroups.list()].map(({ email, name }) => [email, name]),
  );
  const distinct = new Set(emails.map((email) => email.toLowerCase()));
  return [...distinct].map((email) => ({ email, name: names.get(email) ?? '' }));
}

/**
 * Only the given addresses are lowered, so the entries should hold lower-case ones, as those from
 * toPeople do.
 */
export function withoutPeople<Entry extends Person>(
  entries: readonly Entry[],
  emails: readonly string[],
): Entry[] {
  const removed = new Set(emails.map((email) => email.toLowerCase()));
  return entries.filter(({ email }) => !removed.has(email));
}

export function addMembers(
  call: Call,
  group: MailGroup,
  emails: readonly string[],
  listedFrom?: number,
): MailGroup {
  // The group's own address counts as present, so a group cannot become its own member.
  const present = [group.email, ...group.members.map(({ email }) => email)];
  const added: Member[] = withoutPeople(toPeople(call, emails), present);
  // Only people who are really new get the notice: adding two addresses of which one is a member
  // sends one mail.
  for (const { email } of group.newMemberNotice ? added : []) {
    sendSystemMail(call, email, {
      subject: `You have joined ${group.name}`,
      text: `You now receive all mail to ${group.email}.`,
    });
  }
  // A request to join is settled once its sender has been added, so it goes; requests to leave
  // stay.
  return call.mailGroups.change(group, {
    members: [...group.members, ...added.map((member) => ({ ...member, listedFrom }))],
    applications: group.applications.filter(
      ({ email, isExit }) => isExit || !findByEmail(added, email),
    ),
  });
}

/**
 * Pending applications of the removed people go as well, in the same change.
 */
export function removeMembers(call: Call, group: MailGroup, emails: readonly string[]): MailGroup {
  return call.mailGroups.change(group, {
    members: withoutPeople(group.members, emails),
    applications: withoutPeople(group.applications, emails),
  });
}
