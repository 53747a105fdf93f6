import type { RequestKey } from 'corvane-interface';
import type { AccountRequests } from './contracts/accountRequests.ts';
import type { AttachmentRequests } from './contracts/attachmentRequests.ts';
import type { CalendarRequests } from './contracts/calendarRequests.ts';
import type { DriveRequests } from './contracts/driveRequests.ts';
import type { GroupRequests } from './contracts/groupRequests.ts';
import type { MailRequests } from './contracts/mailRequests.ts';
import type { NavigationRequests } from './contracts/navigationRequests.ts';
import type { PeopleRequests } from './contracts/peopleRequests.ts';
import type { SecurityRequests } from './contracts/securityRequests.ts';
import type { SettingsRequests } from './contracts/settingsRequests.ts';
import type { TemplateRequests } from './contracts/templateRequests.ts';

/**
 * What each request key takes and answers, written as an operation. A key that no family of
 * `contracts/` describes yet takes any record and answers something unknown.
 */
export interface RequestContracts
  extends MailRequests,
    NavigationRequests,
    AttachmentRequests,
    TemplateRequests,
    PeopleRequests,
    GroupRequests,
    CalendarRequests,
    DriveRequests,
    SettingsRequests,
    SecurityRequests,
    AccountRequests {}

/** A parameter record of any shape. */
export type RequestRecord = Readonly<Record<string, unknown>>;

/** What a request key takes. */
export type RequestParameters<Key extends RequestKey> = Key extends keyof RequestContracts
  ? Parameters<RequestContracts[Key]>[0]
  : RequestRecord;

/** What a request key answers when it succeeds. */
export type RequestAnswer<Key extends RequestKey> = Key extends keyof RequestContracts
  ? ReturnType<RequestContracts[Key]>
  : unknown;
