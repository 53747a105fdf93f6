import type { SessionListItem } from 'corvane-request-routes';
import { getConversationSubject } from 'corvane-utils';
import { type CoreApiSession, isMailBodySmimeEncrypted } from '../mailCache/index.ts';
import {
  calculateMailForwardRepliedStatus,
  getTagList,
  hasAttachments,
  isHighPriority,
  transformRcp,
} from './mailFields.ts';

/** Summarises a conversation for a list. A mail without a sender still yields an (empty) one. */
export function transformSession(
  { sessionId, mails }: CoreApiSession,
  listedFolderId: string,
): SessionListItem {
  const [latest] = mails;
  const senders = [
    ...new Map(mails.map(({ from }) => [from.address, transformRcp(from)])).values(),
  ];
  const byFolder = [...Map.groupBy(mails, ({ folderId }) => folderId)];
  return {
    id: sessionId,
    subject: getConversationSubject(mails.at(-1)?.subject ?? ''),
    summary: latest?.summary ?? '',
    endToEndEncrypted: isMailBodySmimeEncrypted(latest?.extData),
    // The date that the folder's list is sorted by.
    timestamp: mails.find(({ folderId }) => folderId === listedFolderId)?.date ?? 0,
    totalCount: mails.length,
    tagList: [...new Set(mails.flatMap(getTagList))].sort(),
    from: senders,
    read: mails.every(({ read }) => read),
    highPriority: mails.some(isHighPriority),
    status: calculateMailForwardRepliedStatus(latest ?? { replied: false, forwarded: false }),
    hasAttach: mails.some(hasAttachments),
    calendarMethod: latest?.calendar?.method,
    session: true,
    everyFolderCount: Object.fromEntries(byFolder.map(([id, { length }]) => [id, length])),
    clientExtraInfo: { avatarRcp: senders[0] },
  };
}
