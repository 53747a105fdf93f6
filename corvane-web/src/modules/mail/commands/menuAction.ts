import type { IUserProfile, MailItemTarget, QuerySelection } from 'corvane-core-sdk';

export { isMenuActionShown, type MenuAction } from '#web/hooks/index.ts';

/** What decides which commands apply to a mail or a selection. */
export interface MailTrait {
  /** The mail's folder, or for a selection the folder that is listed. */
  folderId?: string;
  isE2eEncryptedMail?: boolean;
  confidentialMailForbidOperation?: boolean;
  isSelfSend?: boolean;
}

/** List rows, conversations and loaded mails all have this shape. */
export interface MailActionItem {
  subject?: string;
  from?: IUserProfile | readonly IUserProfile[];
  read?: boolean;
  tagList?: readonly string[];
  folderId?: string;
  mailId?: string;
  /** The conversation of a mail. */
  sessionId?: string;
  /** Of a conversation; a mail has its `mailId`. */
  id?: string;
  timestamp?: number;
}

/** With `queryParams`, the query's selection counts instead of `ids`. */
export interface MailActionTarget
  extends MailItemTarget,
    Partial<Omit<QuerySelection, 'itemType'>> {
  /** The items behind `ids`, or those of a select-all that are loaded, where the caller has them. */
  items?: readonly MailActionItem[];
  /** For a command that can start later than its press: whether the user has pressed nothing since. */
  isAwaited?: () => boolean;
}

export interface MailCommandInput {
  /** Without it, the commands for a single mail don't apply. */
  mailId?: string;
  trait: MailTrait;
}

export interface TargetCommandInput {
  target: MailActionTarget;
  trait: MailTrait;
}
