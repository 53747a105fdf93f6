import { DiscardedFolderIds, SystemFolderIds } from 'corvane-core-sdk/constants';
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
  { sessionId, mails: allMails }: CoreApiSession,
  listedFolderId: string,
): SessionListItem {
  // What was deleted from a conversation, or is spam, shows in its own folder only.
  const mails = allMails.filter(
    ({ folderId }) => folderId === listedFolderId || !DiscardedFolderIds.includes(folderId),
  );
  // Drafts show in their own folder only, too, unless there is nothing else.
  const finished = mails.filter(
    ({ folderId }) => folderId === listedFolderId || folderId !== SystemFolderIds.draft,
  );
  const shown = finished.length > 0 ? finished : mails;
  // The user knows their own answer, and looks for what they haven't read.
  const received = shown.find(({ folderId }) => folderId !== SystemFolderIds.sentitems);
  const latest = (mails.some(({ read }) => !read) && received) || shown[0];
  const senders = [
    ...new Map(shown.map(({ from }) => [from.address, transformRcp(from)])).values(),
  ];
  const byFolder = [...Map.groupBy(allMails, ({ folderId }) => folderId)];
  return {
    id: sessionId,
    subject: getConversationSubject(allMails.at(-1)?.subject ?? ''),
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
