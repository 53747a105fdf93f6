import { MailReplyForwardStatus } from 'corvane-interface';
import { personToProfile, toPerson } from 'corvane-spec';
import type { ConversationItem, SessionListItem } from '../../records.ts';

export function convertFlagToStatus(flag: string | undefined): MailReplyForwardStatus {
  if (flag === 'FLAG_REPLY') return MailReplyForwardStatus.Replied;
  return flag === 'FLAG_FORWARD' ? MailReplyForwardStatus.Forwarded : MailReplyForwardStatus.None;
}

/** Converts the gateway's conversation to the row that conversation views render. */
export function transformConversationToSession(conversation: ConversationItem): SessionListItem {
  const { senders = [], tags = [] } = conversation;
  const from = senders.map((sender) => personToProfile(toPerson(sender)));
  return {
    id: conversation.id ?? '',
    subject: conversation.subject ?? '',
    summary: conversation.summary ?? '',
    timestamp: Date.parse(conversation.lastModifiedDateTime ?? '') || 0,
    totalCount: conversation.messageCount ?? 0,
    tagList: tags,
    from,
    read: conversation.isRead ?? false,
    highPriority: conversation.priority === 'PRY_HIGH',
    status: convertFlagToStatus(conversation.flag),
    hasAttach: conversation.hasAttachments ?? false,
    session: true,
    everyFolderCount: {},
    clientExtraInfo: { avatarRcp: from[0] ?? personToProfile(toPerson({})) },
  };
}
