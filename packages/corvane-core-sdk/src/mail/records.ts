import type { MailItemType } from 'corvane-interface';

export type {
  AttachmentEntry,
  ClientExtraInfo,
  ConversationItem,
  IMailData,
  IUserProfile,
  MailListItem,
  MailMessage,
  SessionDetail,
  SessionListItem,
} from 'corvane-request-routes';

/** Mails by `mailId`, or conversations by `sessionId`. */
export interface MailItemTarget {
  type: MailItemType;
  ids: readonly string[];
}
