import type { NumericBoolean, RemoveContactOpType } from 'corvane-interface';
import type { EnvironmentRelatedFile } from '../records/fileRecord.ts';
import type { IUserProfile } from '../records/mailRecords.ts';
import type { MailGroupInfo } from './groupRequests.ts';
import type { DirectoryUser, PeopleProfile } from './peopleRequests.ts';

type ContactStorage = { storageOwner: string; storageType: 'corvane_mt_personalcontact' };
type FolderCall<Name> = ContactStorage & { funcName: Name; parameters: string };

/** Personal contacts, their folders, VIP contacts and recent recipients. */
export interface ContactRequests {
  ContactsQueryContactsFolders(parameters: ContactStorage & { funcName: 'contactListTag' }): {
    data: ContactFolderRecord[];
  };
  /** `parameters` is a JSON record with the `name`. */
  ContactsCreateContactFolder(parameters: FolderCall<'contactAddTag'>): {
    data: ContactFolderRecord;
  };
  /** `parameters` is the whole folder as JSON. */
  ContactsUpdateContactFolder(parameters: FolderCall<'contactUpdateTag'>): unknown;
  /** `parameters` is the bare folder id. */
  ContactsRemoveContactFolder(parameters: FolderCall<'contactRemoveTag'>): unknown;
  /** `parameters` is a JSON record with `storageDesc` and `storageTagId`. */
  ContactsAcceptContactFolderShare(parameters: FolderCall<'contactAddTag'>): {
    data: ContactFolderRecord;
  };
  ContactsChangeContactFolderShareTo(
    parameters: ContactStorage & {
      shareObject: string;
      /** A JSON array of email addresses. */
      addresses: string;
      isClear: NumericBoolean;
      isShare: NumericBoolean;
      perm: string;
    },
  ): { failList?: { email: string }[] };

  ContactsQueryContactList(
    parameters: ContactStorage & {
      /** A JSON record with the folder's `tagId`. */
      query: string;
      offset: number;
      length: number;
    },
  ): { dataList: { baseInfo: ContactBaseInfo }[]; total: number };
  ContactsGetContactDetail(parameters: ContactStorage & { itemId: string }): {
    data?: ContactDetailRecord;
  };
  ContactsGetContactInfoByEmailAddress(parameters: { emailAddress: string }): {
    emailAddress: string;
    showName: string;
    contactId?: string;
    tagIdList?: string[];
    otherInfo?: Record<string, string>;
    accountInfo?: DirectoryUser;
    mailGroupInfo?: MailGroupInfo;
  };
  ContactsGetContactDetailByEmailV2(parameters: {
    email: string;
    $select?: string;
  }): ContactByEmail;
  /** `itemData` is the contact as JSON. */
  ContactsSaveContact(parameters: ContactStorage & { itemData: string }): {
    data?: { id: string };
  };
  ContactsBatchSaveContact(parameters: { personalContacts: string }): unknown;
  ContactRemoveContact(
    parameters: ContactStorage & { opTarget: string; op: RemoveContactOpType },
  ): unknown;

  /** Uploads a file; `ContactsImportContacts` then imports it, one batch per request. */
  ContactsPrepareImport(parameters: {
    groupId: string;
    charset: string;
    repeat: string | number;
    file: EnvironmentRelatedFile;
  }): { taskId?: string; total?: number };
  ContactsImportContacts(parameters: { taskId: string }): {
    /** Contacts handled so far, including those that failed. */
    done: number;
    /** The failures of this batch. */
    failedItems?: FailedContactImport[];
  };

  ContactsGetVipContactList(parameters: Record<string, never>): { dataList?: PeopleProfile[] };
  ContactsAddVipContact(parameters: { emails: string }): unknown;
  ContactsRemoveVipContacts(parameters: { emails: string }): unknown;
  ContactsGetRecentRecipientList(parameters: Record<string, never>): { dataList?: PeopleProfile[] };
  ContactsClearRecentRecipientList(parameters: Record<string, never>): unknown;
}

export interface ContactBodies {
  ContactsGetContactDetailByEmailV2: { contacts: ContactByEmail[] };
}

export interface ContactFolderRecord {
  id: string;
  name: string;
  system?: boolean;
  /** The folder's id in its owner's storage; only on a folder that another user shares. */
  storageTagId?: string;
  total: number;
  shareInfo?: { aclList?: { rcp: IUserProfile; perm: string }[] };
  /** "read-write", "read", or "-" for no access. */
  storagePerm: string;
}

export interface ContactBaseInfo {
  id: string;
  displayName: string;
  /** Empty for a contact without an email address. */
  displayEmail: string;
  avatarAddr?: string;
}

export interface ContactDetailRecord {
  baseInfo: ContactBaseInfo;
  firstName?: string;
  middleName?: string;
  lastName?: string;
  tagIdList?: string[];
  fieldList?: { name: string; value: string }[];
}

export interface ContactByEmail {
  id?: string;
  email?: string;
  displayName?: string;
  /** By `ContactExtraFieldNames`. */
  fields?: Record<string, string>;
}

export interface FailedContactImport {
  name: string;
  email: string;
  message: string;
}
