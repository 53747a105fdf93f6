import type { RequestKey } from 'corvane-interface';
import type { AccountRequests } from './contracts/accountRequests.ts';
import type { AccountSecurityRequests } from './contracts/accountSecurityRequests.ts';
import type { ActivityLogRequests } from './contracts/activityLogRequests.ts';
import type { AttachmentRequests } from './contracts/attachmentRequests.ts';
import type { CalendarRequests } from './contracts/calendarRequests.ts';
import type { ContactRequests } from './contracts/contactRequests.ts';
import type { ConvertedBodies } from './contracts/convertedBodies.ts';
import type { DirectoryRequests } from './contracts/directoryRequests.ts';
import type { DriveRequests } from './contracts/driveRequests.ts';
import type { GroupRequests } from './contracts/groupRequests.ts';
import type { MailAuditRequests } from './contracts/mailAuditRequests.ts';
import type { MailboxAccessRequests } from './contracts/mailboxAccessRequests.ts';
import type { MailListRequests } from './contracts/mailListRequests.ts';
import type { MailMergeRequests } from './contracts/mailMergeRequests.ts';
import type { MailRequests } from './contracts/mailRequests.ts';
import type { MailRuleRequests } from './contracts/mailRuleRequests.ts';
import type { MailSettingsRequests } from './contracts/mailSettingsRequests.ts';
import type { MailTemplateRequests } from './contracts/mailTemplateRequests.ts';
import type { MigrationRequests } from './contracts/migrationRequests.ts';
import type { NavigationRequests } from './contracts/navigationRequests.ts';
import type { PeopleRequests } from './contracts/peopleRequests.ts';
import type { ProofreadingRequests } from './contracts/proofreadingRequests.ts';
import type { SecurityRequests } from './contracts/securityRequests.ts';
import type { SettingsRequests } from './contracts/settingsRequests.ts';
import type { SignatureRequests } from './contracts/signatureRequests.ts';

/** The parameters and the response of each request key, written as a method signature. */
export interface RequestContracts
  extends MailRequests,
    MailAuditRequests,
    MailListRequests,
    NavigationRequests,
    AttachmentRequests,
    MailMergeRequests,
    MailTemplateRequests,
    ProofreadingRequests,
    PeopleRequests,
    ContactRequests,
    DirectoryRequests,
    GroupRequests,
    CalendarRequests,
    DriveRequests,
    SettingsRequests,
    MailSettingsRequests,
    MailRuleRequests,
    MailboxAccessRequests,
    MigrationRequests,
    ActivityLogRequests,
    AccountSecurityRequests,
    SignatureRequests,
    SecurityRequests,
    AccountRequests {}

/** A request key that has a contract. Only these can be sent. */
export type ContractKey = keyof RequestContracts;

/** A parameter record of any shape. */
export type RequestRecord = Readonly<Record<string, unknown>>;

export type RequestParameters<Key extends RequestKey> = Key extends ContractKey
  ? Parameters<RequestContracts[Key]>[0]
  : RequestRecord;

/** The value that a successful request resolves to. */
export type RequestResponse<Key extends RequestKey> = Key extends ContractKey
  ? ReturnType<RequestContracts[Key]>
  : unknown;

/**
 * The body that the service sends for a key: the contract's response, unless the key's route
 * converts it. A key without a contract has no valid body.
 */
export type ServiceResponseBody<Key extends RequestKey> = Key extends keyof ConvertedBodies
  ? ConvertedBodies[Key]
  : Key extends ContractKey
    ? RequestResponse<Key>
    : never;
