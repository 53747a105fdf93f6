import type { SerializedResult } from 'corvane-err-utils';
import type { NumericBoolean } from 'corvane-interface';
import type { EnvironmentRelatedFile } from '../records/fileRecord.ts';
import type { IUserProfile } from '../records/mailRecords.ts';

/** Contacts, the organisation's directory, recipients and their display. */
export interface PeopleRequests {
  AccountGetAccountList(parameters: {
    departmentId: string;
    offset: number;
    length: number;
    /** Use the API gateway in place of the web-mail server. */
    useOpenApi?: boolean;
  }): { dataList?: AccountListEntry[]; total?: number };
  AccountGetBatchContactSMIMEPublicKeys(parameters: { emails: string[] }): SerializedResult<{
    /** Absent for a contact without a certificate. */
    detail?: unknown;
  }>[];
  BatchGetEmailInfo(parameters: { emails: string[] }): {
    /** One for each address, in their order. */
    infos: EmailInfo[];
  };
  GetDisplayInfoByEmail(parameters: { email: string }): DisplayInfo;
  RecipientSearchRecipients(parameters: {
    keyword: string;
    accountOnly: NumericBoolean;
    showAllAliases: NumericBoolean;
  }): { dataList: CompletionProfile[]; hasMore?: boolean };
  RecipientSetRecipientName(parameters: {
    /** A JSON array of records with `email` and `name`. */
    recipients: string;
    includeKeywords: NumericBoolean;
  }): { dataList?: (IUserProfile & { type: string })[] };
  DirectoryGetSuggestedMeetingRooms(parameters: Record<string, never>): {
    users: { email: string; name: string; avatar?: { url?: string }; departmentIds?: string[] }[];
  };
  ContactsGetContactDetailByEmailV2(parameters: { email: string; $select?: string }): unknown;
  ContactsPrepareImport(parameters: {
    groupId: string;
    charset: string;
    repeat: string | number;
    file: EnvironmentRelatedFile;
  }): Readonly<Record<string, unknown>>;
  DirectoryGetSubDepartmentList(parameters: DirectoryPage): {
    departments?: unknown[];
    total?: number;
  };
  DirectoryGetSubSharedFoldersList(parameters: DirectoryPage): Readonly<Record<string, unknown>>;
}

/** One completion of a typed recipient. */
export interface CompletionProfile {
  /** "USER" for a colleague, "RECOMMEND_CONTACT" for a recent correspondent, "GROUP" for a mail group. */
  sourceType: string;
  email: string;
  /** Present when `email` is an alias. */
  primaryEmail?: string;
  displayEmail?: string;
  name?: string;
  accountName?: string;
  displayName?: string;
  nickName?: string;
  employeeNo?: string;
  departmentId?: string;
  avatarAddr?: string;
  /** "FREEZE" for a frozen account. */
  accountStatus?: string;
}

/** The bodies that the people routes convert. */
export interface PeopleBodies {
  AccountGetBatchContactSMIMEPublicKeys: { contact: { detail: unknown } };
}

/** How the service shows an email address. */
export interface DisplayInfo {
  /** "USER" for a member of the organisation. */
  type: string;
  /** Absent for an address that the service doesn't know. */
  displayName?: string;
  user?: { avatar?: { url?: string; bgColor?: string } };
}

/** What the organisation knows of an address. */
export interface EmailInfo {
  email: string;
  name?: string;
  type: string;
}

/** One page of what lies directly below a department or folder. */
type DirectoryPage = {
  id: string;
  limit?: number;
  offset?: number;
  managed?: boolean;
  $select?: string;
};

/** A colleague in the list of a department. */
export interface AccountListEntry {
  email: string;
  displayEmail: string;
  displayName?: string;
  name?: string;
  nickName?: string;
  employeeNo?: string;
  avatarAddr?: string;
  departmentId: string;
}
