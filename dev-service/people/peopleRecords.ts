/*
 * Turns the service's records of colleagues and mail groups into the shapes that the request
 * routes answer with. The functions keep no state: they take a record and, where the answer
 * depends on the caller or on other stores, the Call that gives access to them. toMailGroupInfo
 * builds on toMailGroupEntry and visibleApplications, so a field added to the list entry also
 * appears in the full information.
 */
import { RecipientTypeConst } from 'corvane-interface';
import type {
  AccountListEntry,
  DirectoryUser,
  MailGroupInfo,
  MailGroupListEntry,
  PeopleProfile,
} from 'corvane-request-routes';
import { type Person, personToProfile } from 'corvane-spec';
import type { Colleague } from '../directory/directory.ts';
import type { Call } from '../handlers/Handler.ts';
import type { MailGroup } from './MailGroupStore.ts';
import { isAdmin, isMember } from './mailGroupRules.ts';

export function toAccountListEntry(colleague: Colleague): AccountListEntry {
  const { departmentId, employeeNo } = colleague;
  return { ...personToProfile(colleague), departmentId, employeeNo };
}

/** A user's id is that of the mailbox, where there is one. */
export function userIdOf({ email, employeeNo }: Colleague, { accounts }: Call): string {
  // Without a mailbox the id comes from the employee number, so number 1042 gives staff1042. The
  // template also turns a mailbox's uid into text.
  return `${accounts.find(email)?.uid ?? `staff${employeeNo}`}`;
}

export function toDirectoryUser(colleague: Colleague, call: Call): DirectoryUser {
  const { email, name, departmentId, employeeNo, jobTitle } = colleague;
  const manager = call.directory.managerOf(colleague);
  // The phone number ends in the last three characters of the employee number, so two colleagues
  // whose numbers end alike share one.
  return {
    id: userIdOf(colleague, call),
    email,
    name,
    departmentIds: [departmentId],
    employeeNo,
    jobTitle,
    mobilePhone: `+44 7700 900${employeeNo.slice(-3)}`,
    workLocation: ['finance', 'sales', 'people'].includes(departmentId)
      ? 'Harbour Road 12'
      : 'North Terminal',
    managerInfo: manager && { email: manager.email, name: manager.name },
  };
}

/** Says what kind of recipient an email address is to the caller. */
export function toPeopleProfile(person: Person, call: Call): PeopleProfile {
  const { email } = person;
  // Groups are looked up first, so an address that is also in the directory still counts as a
  // group.
  const group = call.mailGroups.find(email);
  if (group) return { ...personToProfile(group), type: RecipientTypeConst.MailGroup };
  const colleague = call.directory.find(email);
  // The account's display name wins over the directory's name. A colleague without a mailbox still
  // counts as an account, and an address found in neither place keeps the name it came with.
  const name = call.accounts.find(email)?.displayName ?? colleague?.name;
  if (name === undefined) return { ...personToProfile(person), type: RecipientTypeConst.Other };
  const departmentId = colleague?.departmentId;
  return { ...personToProfile({ email, name }), type: RecipientTypeConst.Account, departmentId };
}

export function toMailGroupEntry(group: MailGroup): MailGroupListEntry {
  return { ...personToProfile(group), id: group.id, memberNumber: group.members.length };
}

export function visibleApplications(group: MailGroup, call: Call) {
  const { email } = call.mailbox.account;
  // An admin of the group sees all applications, another caller just their own.
  return group.applications.filter((each) => each.email === email || isAdmin(group, call));
}

export function toMailGroupInfo(group: MailGroup, call: Call): MailGroupInfo {
  return {
    ...toMailGroupEntry(group),
    id: group.id,
    admins: group.admins.map(personToProfile),
    isAdmin: isAdmin(group, call),
    isMember: isMember(group, call),
    applyList: visibleApplications(group, call).map(({ isExit, time, ...person }) => ({
      ...personToProfile(person),
      id: person.email,
      applyToExit: isExit,
      applyTimestamp: time,
    })),
    authority: group.authority,
    needApprove: group.needApprove,
    newMemberNotice: group.newMemberNotice,
    contactShare: group.contactShare,
    memberExitNeedApprove: group.memberExitNeedApprove,
    memberOnlyVisibleToAdmin: group.memberOnlyVisibleToAdmin,
  };
}
