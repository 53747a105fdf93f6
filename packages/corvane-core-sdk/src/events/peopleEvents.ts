import type { MailGroupAuthority } from 'corvane-interface';
import type { ContactFolderRecord, MailGroupApplyEntry } from 'corvane-request-routes';
import type { EmptyPayload } from './payloads.ts';

export interface PeopleEvents {
  NewContactFolder: ContactFolderRecord;
  RemoveContactFolder: { folderId: string };
  AcceptSharedContactFolder: EmptyPayload;
  ContactsImport: { groupId: string };
  UpdateContactsNum: { contactFolderId?: string; num?: number };
  ContactListRefresh: EmptyPayload;
  ContactListItemsRemove: { contactIds: readonly string[] };
  /** The id is empty for new contacts that were saved together. */
  ContactUpdate: {
    contactId: string;
    email: string;
    /** What was saved, if it was a single contact. */
    saved?: {
      names: { displayName: string; firstName?: string; middleName?: string; lastName?: string };
      tagIdList: readonly string[];
      otherInfo: Readonly<Record<string, string>>;
    };
  };
  ContactClearRecentRecipientList: EmptyPayload;
  VipContactAdd: { emails: readonly string[] };
  VipContactsRemove: { emails: readonly string[] };
  MailGroupInfoUpdate: {
    address: string;
    displayEmail?: string;
    displayName?: string;
    authority?: MailGroupAuthority;
    needApprove?: boolean;
    newMemberNotice?: boolean;
    contactShare?: boolean;
    memberExitNeedApprove?: boolean;
    memberOnlyVisibleToAdmin?: boolean;
    memberNumber?: number;
    isMember?: boolean;
    applyList?: readonly MailGroupApplyEntry[];
  };
  MailGroupMembersRefresh: EmptyPayload;
  GroupCreate: { groupEmail: string; groupName: string; relatedTagId?: string };
  GroupDelete: { groupEmail: string };
  GroupRename: { groupEmail: string };
  GroupExit: { groupEmail: string };
  GroupAdministratorsUpdate: { groupEmail: string };
  GroupMembersUpdate: { groupEmail: string };
}
