import type { GlobalEvents, PushEventName } from 'corvane-core-sdk/events';
import type { IUserProfile } from 'corvane-request-routes';

/** Sends an event to the account's event bus in every page. */
export type DispatchToPages = <Name extends PushEventName>(
  eventName: Name,
  event: GlobalEvents[Name],
) => void;

/** An unread mail that has just arrived in a folder with notifications. */
export interface NewMail {
  folderId: string;
  mailId: string;
  subject: string;
  summary: string;
  from: IUserProfile;
  /** How many further mails arrived in the folder at the same time. */
  otherCount: number;
}
