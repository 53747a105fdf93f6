/*
 * Lists a user's mail groups and the contents of a drive. A drive request is answered by owner: a
 * group the user belongs to has an empty drive, the user's own is searched or listed, and any
 * other is refused.
 */
import { z } from 'zod';
import { mailGroups } from '../directory/directory.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { type Handlers, handler, jsonText, number } from './Handler.ts';

const groupsOf = (email: string) =>
  mailGroups.filter(({ members }) => members.some((member) => member.email === email));

export const driveListHandlers: Handlers = {
  GroupGetGroupList: handler({}, (_, { mailbox }) => ({
    dataList: groupsOf(mailbox.account.email).map(({ email, name }) => ({ email, name })),
  })),

  DriveQueryFileList: handler(
    {
      storageOwner: z.string(),
      storageType: z.enum(['corvane_mt_netdisk', 'corvane_mt_tempfilespace']),
      query: jsonText(
        z.union([
          z.object({ keywords: z.tuple([z.string()]) }),
          z.object({ parentId: z.string() }),
        ]),
      ),
      offset: number.int().min(0),
      length: number.int().min(1).max(200),
    },
    ({ storageOwner: owner, storageType, query, offset, length }, { mailbox }) => {
      // Nothing can be stored in a group's drive yet.
      if (groupsOf(mailbox.account.email).some(({ email }) => email === owner))
        return { dataList: [], total: 0 };
      // The groups have to be dealt with earlier, since a group's address is never the user's own
      // and would be refused here.
      if (owner !== mailbox.account.email) {
        throw new ServiceRefusal('drive.forbidden', 'You have no access to this drive.');
      }
      // A keyword is looked for in the names of the whole storage, regardless of case, whereas
      // `parentId` gives only the direct children of one folder.
      const items = mailbox.drive
        .list(storageType)
        .filter(({ name, parentId }) =>
          'keywords' in query
            ? name.toLowerCase().includes(query.keywords[0].toLowerCase())
            : parentId === query.parentId,
        );
      // Only the page is converted, while `total` counts all matches: of 45 items, offset 40 with
      // length 20 returns five records and a total of 45. An item without an upload is shown as a
      // folder.
      const dataList = items.slice(offset, offset + length).map((item) => ({
        id: item.id,
        subject: item.name,
        size: item.size,
        clientExtraInfo: { encFullDisplayTime: new Date(item.createdAt).toISOString() },
        owner,
        parentId: item.parentId,
        path: mailbox.drive.pathOf(item),
        isDir: item.uploadId === null,
        creator: { displayName: mailbox.account.displayName, displayEmail: mailbox.account.email },
      }));
      return { dataList, total: items.length };
    },
  ),
};
