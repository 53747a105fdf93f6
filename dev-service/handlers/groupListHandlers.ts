/*
 * Lists the mail groups that have the mailbox's own address among their members, with address and
 * name only.
 */
import { mailGroups } from '../directory/directory.ts';
import { type Handlers, handler } from './Handler.ts';

export const groupListHandlers: Handlers = {
  GroupGetGroupList: handler({}, (_, { mailbox }) => ({
    dataList: mailGroups
      .filter(({ members }) => members.some(({ email }) => email === mailbox.account.email))
      .map(({ email, name }) => ({ email, name })),
  })),
};
