/*
 * Handles ComboGroup groups: listing them, saving them, and changing who belongs to them. Requests
 * about one existing group pass through requireOwnGroup, and those that change it for others also
 * through requireAdministeredGroup, before anything is written. The changes themselves go through
 * addMembers and removeMembers, which hand the new lists to the store in call.mailGroups. A group
 * keeps at least one administrator, so leaving and saving both refuse an empty list.
 */
import { MailGroupAuthority, MailGroupInfoStatus, MailGroupType } from 'corvane-interface';
import { personToProfile } from 'corvane-spec';
import { z } from 'zod';
import { type Call, flag, type Handlers, handler, jsonText } from '../handlers/Handler.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { MailGroup } from './MailGroupStore.ts';
import {
  addMembers,
  emailAddress,
  emailList,
  isAdmin,
  isMember,
  removeMembers,
  requireAdministered,
  requireFreeAddress,
  toPeople,
  withoutPeople,
} from './mailGroupRules.ts';

const address = z.string();

/**
 * A group of another type gets the same refusal as a group the user does not belong to, so these
 * handlers cannot be used on other mail groups.
 */
function requireOwnGroup(call: Call, email: string): MailGroup {
  const group = call.mailGroups.require(email);
  if (group.type === MailGroupType.ComboGroup && isMember(group, call)) return group;
  throw new ServiceRefusal('group.forbidden', 'You are not a member of this group.');
}

/**
 * Type and membership are checked first, then the administrator role. An administrator who is not
 * a member is therefore refused as well.
 */
function requireAdministeredGroup(call: Call, email: string): MailGroup {
  return requireAdministered(call, requireOwnGroup(call, email).email);
}

/** Whoever leaves a group no longer administers it. */
function leave(call: Call, group: MailGroup, emails: readonly string[]) {
  // With two administrators, removing one leaves the other and goes ahead; removing both in one
  // request is refused before anything changes. An ordinary member who leaves does not shorten
  // this list.
  const admins = withoutPeople(group.admins, emails);
  if (admins.length === 0) {
    throw new ServiceRefusal('group.lastAdmin', 'Name another administrator first.');
  }
  // The shorter list of administrators travels in the copied group, so it reaches the store in the
  // same change as the members.
  removeMembers(call, { ...group, admins }, emails);
  return {};
}

/** The groups that users make for themselves. */
export const groupHandlers: Handlers = {
  GroupGetGroupList: handler({}, (_, { mailGroups, mailbox }) => ({
    dataList: mailGroups
      .groupsOf(mailbox.account.email)
      .map(({ email, name, id }) => ({ email, name, relatedTagId: id })),
  })),

  GroupGetGroupInfo: handler({ address }, ({ address }, call) => {
    const group = requireOwnGroup(call, address);
    const clientExtraInfo = { isAdmin: isAdmin(group, call) };
    return { data: { memberNumber: group.members.length, clientExtraInfo } };
  }),

  GroupGetMemberList: handler({ address }, ({ address }, call) => ({
    dataList: requireOwnGroup(call, address).members.map(personToProfile),
  })),

  GroupGetAdministratorList: handler({ address }, ({ address }, call) => ({
    dataList: requireOwnGroup(call, address).admins.map(personToProfile),
  })),

  GroupSaveGroup: handler(
    {
      requestJson: jsonText(
        z.object({
          mailGroupType: z.literal(MailGroupType.ComboGroup),
          status: z.literal(MailGroupInfoStatus.NORMAL),
          name: z.string().trim().min(1).max(100),
          email: emailAddress,
        }),
      ),
      isCreate: flag,
      adminList: emailList.optional(),
    },
    ({ requestJson: { name, email }, isCreate, adminList }, call) => {
      if (isCreate) {
        requireFreeAddress(call, email);
        // The creator comes first and is an administrator even without an adminList. toPeople
        // drops duplicates, so naming the creator again does no harm. The same list becomes the
        // first members.
        const admins = toPeople(call, [call.mailbox.account.email, ...(adminList ?? [])]);
        const kind = { type: MailGroupType.ComboGroup, authority: MailGroupAuthority.DOMAIN };
        const { id } = call.mailGroups.add({ ...kind, name, email, admins, members: admins });
        return { data: { relatedTagId: id } };
      }
      // The address identifies the group to change, so saving can give it a new name but not a new
      // address.
      const group = requireAdministeredGroup(call, email);
      // An empty list is refused, but a missing one passes and keeps the present administrators.
      if (adminList?.length === 0) {
        throw new ServiceRefusal('group.noAdmin', 'A group needs an administrator.');
      }
      const admins = adminList ? toPeople(call, adminList) : group.admins;
      // New administrators become members too, and those who are members already are skipped. An
      // administrator dropped from the list stays a member.
      addMembers(call, { ...group, name, admins }, adminList ?? []);
      return {};
    },
  ),

  GroupMembersUpdate: handler(
    { address, mailGroupMembers: emailList },
    ({ address, mailGroupMembers }, call) => {
      addMembers(call, requireAdministeredGroup(call, address), mailGroupMembers);
      return {};
    },
  ),

  GroupRemoveMembers: handler(
    { address, mailGroupMembers: emailList },
    ({ address, mailGroupMembers }, call) =>
      leave(call, requireAdministeredGroup(call, address), mailGroupMembers),
  ),

  GroupExitGroupForMember: handler({ address, isExit: z.literal('1') }, ({ address }, call) =>
    leave(call, requireOwnGroup(call, address), [call.mailbox.account.email]),
  ),

  GroupDeleteGroup: handler({ addresses: emailList, isComboGroup: flag }, ({ addresses }, call) => {
    // Every address is checked before the first removal. If the last of three groups is not
    // administered by the user, none of them is deleted.
    const groups = addresses.map((email) => requireAdministeredGroup(call, email));
    for (const group of groups) {
      call.mailGroups.remove(group);
      call.mailbox.drive.removeAllOf(group.email);
    }
    return {};
  }),
};
