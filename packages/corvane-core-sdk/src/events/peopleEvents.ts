import type { MailGroupAuthority } from 'corvane-interface';
import type { EmptyPayload, ServiceRecord } from './payloads.ts';

export interface PeopleEvents {
  NewContactFolder: ServiceRecord;
  RemoveContactFolder: { folderId: string };
  AcceptSharedContactFolder: EmptyPayload;
  ContactsImport: { groupId: string };
  UpdateContactsNum: { contactFolderId?: string; num?: number };
  ContactListRefresh: EmptyPayload;
  ContactListItemsRemove: { contactIds: readonly string[] };
  ContactUpdate: { contactId: string; email: string };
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
    applyList?: readonly ServiceRecord[];
  };
  MailGroupMembersRefresh: EmptyPayload;
  GroupCreate: { groupEmail: string; groupName: string; relatedTagId?: string };
  GroupDelete: { groupEmail: string };
  GroupRename: { groupEmail: string };
  GroupExit: { groupEmail: string };
  GroupAdministratorsUpdate: { groupEmail: string };
  GroupMembersUpdate: { groupEmail: string };
}
