import type { SerializedResult } from 'corvane-err-utils';
import type { NumericBoolean, RecipientTypeConst } from 'corvane-interface';
import type { IUserProfile } from '../records/mailRecords.ts';

/** Colleagues, recipients and their display. */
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
  RecipientSearchPeople(parameters: {
    keyword: string;
    accountOnly: NumericBoolean;
    /** Also suggest recent correspondents. */
    needResolve: NumericBoolean;
    /** For each kind of recipient. */
    maxCount: number;
  }): { dataList?: PeopleProfile[]; suggestions?: PeopleProfile[] };
  /** `from` and `to` are JSON arrays of email addresses. */
  AccountGetAccountAliases(parameters: { from?: string; to?: string }): {
    dataList?: { email: string; aliases: string[] }[];
  };
  AccountGetAccountTeam(parameters: {
    email: string;
    includeSupervisor: NumericBoolean;
    nextLevel: NumericBoolean;
  }): { dataList?: AccountListEntry[] };
}

/** A colleague, contact or mail group in people lists and search results. */
export interface PeopleProfile extends IUserProfile {
  type: RecipientTypeConst;
  /** Of a personal contact. */
  id?: string;
  departmentId?: string;
}

export interface DirectoryUser {
  id?: string;
  email: string;
  name: string;
  nickname?: string;
  displayAlias?: string;
  avatar?: { url?: string };
  departmentIds?: string[];
  jobTitle?: string;
  mobilePhone?: string;
  employeeNo?: string;
  workLocation?: string;
  managerInfo?: { email?: string; name: string; nickname?: string };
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
  AccountGetBatchContactSMIMEPublicKeys: { contact?: { detail?: unknown } };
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
  /** A colleague's user id. */
  uid?: string;
  email: string;
  name?: string;
  type: string;
}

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
