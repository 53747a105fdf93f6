/*
 * Describes a mail group and pages through its members, both looked up by address in the shared
 * directory. An address without a group is refused in either case.
 */
import { z } from 'zod';
import { findByEmail, mailGroups } from '../directory/directory.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { toUserProfile } from '../wire/webMailRecords.ts';
import { type Handlers, handler, jsonText, number } from './Handler.ts';

export const mailGroupHandlers: Handlers = {
  MailGroupGetMailGroupInfo: handler(
    { address: z.string(), loginEmail: z.string() },
    ({ address }) => {
      const group = findByEmail(mailGroups, address);
      if (!group) throw new ServiceRefusal('mailGroup.notFound', 'There is no such mail group.');
      // The first member stands as the group's only admin. `slice` gives an empty list for a group
      // without members, where reading the first entry would give undefined.
      const admins = group.members.slice(0, 1).map(toUserProfile);
      return { ...toUserProfile(group), admins, memberOnlyVisibleToAdmin: false };
    },
  ),

  MailGroupGetMailGroupMembers: handler(
    {
      query: jsonText(z.object({ email: z.string() })),
      offset: number.int().min(0),
      length: number.int().min(1).max(50),
    },
    ({ query, offset, length }) => {
      const members = findByEmail(mailGroups, query.email)?.members;
      if (!members) throw new ServiceRefusal('mailGroup.notFound', 'There is no such mail group.');
      // The total counts the whole group: with 120 members, offset 100 and length 50, the page has
      // 20 entries and the total is 120. An offset past the end gives an empty page.
      return {
        dataList: members.slice(offset, offset + length).map(toUserProfile),
        total: members.length,
      };
    },
  ),
};
