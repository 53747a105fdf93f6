import type { MailGroupAuthority, NumericBoolean } from 'corvane-interface';
import type { IUserProfile } from '../records/mailRecords.ts';

type ByAddress = { address: string };
/** `mailGroupMembers` is a JSON array of email addresses. */
type MemberChange = ByAddress & { mailGroupMembers: string };
type Page = { offset: number; length: number };
type MailGroupPage = { dataList?: MailGroupListEntry[]; total: number };

/** Mail groups and groups. */
export interface GroupRequests {
  MailGroupGetOrganizationMailGroupList(parameters: Page): MailGroupPage;
  MailGroupGetJoinedMailGroupList(parameters: Page): MailGroupPage;
  MailGroupGetMyManagementMailGroupList(parameters: Page): MailGroupPage;
  MailGroupSearchMailGroups(parameters: {
    keyword: string;
    size: number;
    types?: readonly string[];
    cursor?: string;
  }): { groups?: MailGroupListEntry[]; hasMore: boolean; nextCursor?: string };
  MailGroupCreateMailGroup(parameters: MailGroupSettings): unknown;
  MailGroupUpdateMailGroup(parameters: MailGroupSettings): unknown;
  MailGroupGetMailGroupInfo(parameters: ByAddress & { loginEmail: string }): MailGroupInfo;
  MailGroupGetAllMailGroupAdminsAndApprovers(parameters: ByAddress): {
    admins?: IUserProfile[];
    approvers?: IUserProfile[];
  };
  MailGroupGetMailGroupWhiteList(parameters: ByAddress): { dataList?: IUserProfile[] };
  /** `query` is a JSON record with the group's `email`. */
  MailGroupGetMailGroupMembers(parameters: Page & { query: string }): {
    dataList: IUserProfile[];
    total: number;
  };
  /** `email` is the keyword. */
  GetMemberByMailGroup(parameters: ByAddress & { email: string }): { dataList?: IUserProfile[] };
  MailGroupAddMailGroupMembers(parameters: MemberChange): unknown;
  MailGroupRemoveMailGroupMembers(parameters: MemberChange): unknown;
  MailGroupImportMailGroupMembers(parameters: {
    groupId: string;
    fileInfo: { name: string; content: Uint8Array<ArrayBuffer> };
  }): Record<string, never>;
  MailGroupApplyMailGroup(parameters: ByAddress & { isExit: NumericBoolean }): {
    data: MailGroupMembership;
  };
  MailGroupAuditMailGroupMember(
    parameters: ByAddress & { account: string; isExit: NumericBoolean; isAccept: NumericBoolean },
  ): { data: MailGroupMembership };

  GroupGetGroupList(parameters: Record<string, never>): {
    dataList?: { email: string; name: string; relatedTagId?: string }[];
  };
  GroupGetGroupInfo(parameters: ByAddress): {
    data?: { memberNumber: number; clientExtraInfo?: { isAdmin?: boolean } };
  };
  GroupGetMemberList(parameters: ByAddress): { dataList?: IUserProfile[] };
  GroupGetAdministratorList(parameters: ByAddress): { dataList?: IUserProfile[] };
  GroupSaveGroup(parameters: {
    requestJson: string;
    isCreate: NumericBoolean;
    /** JSON arrays of email addresses; an absent list stays as it is. */
    adminList?: string;
    approverList?: string;
  }): { data?: { relatedTagId?: string } };
  GroupMembersUpdate(parameters: MemberChange): unknown;
  GroupRemoveMembers(parameters: MemberChange): unknown;
  GroupDeleteGroup(parameters: { addresses: string; isComboGroup: 1 }): unknown;
  GroupExitGroupForMember(parameters: ByAddress & { isExit: NumericBoolean }): unknown;
}

export interface MailGroupListEntry extends IUserProfile {
  id?: string;
  memberNumber?: number;
}

export interface MailGroupInfo
  extends MailGroupListEntry,
    Pick<
      MailGroupSettings,
      | 'authority'
      | 'needApprove'
      | 'newMemberNotice'
      | 'contactShare'
      | 'memberExitNeedApprove'
      | 'memberOnlyVisibleToAdmin'
    > {
  id: string;
  admins?: IUserProfile[];
  isAdmin: boolean;
  isMember: boolean;
  /** Administrators see all pending applications, other users only their own. */
  applyList: readonly MailGroupApplyEntry[];
}

type Applicant = Pick<IUserProfile, 'email' | 'displayName' | 'displayEmail'> & { id?: string };

/** A pending application, as a service may send it in place of `MailGroupApplyEntry`. */
export interface MailGroupApplication extends Applicant {
  applyTime: number;
  clientExtraInfo?: { isExit?: NumericBoolean };
}

/** A pending application to join or leave a mail group. */
export interface MailGroupApplyEntry extends Applicant {
  applyToExit: boolean;
  /** Epoch milliseconds. */
  applyTimestamp: number;
}

/** A mail group after an application or a decision on one. */
export interface MailGroupMembership {
  displayEmail: string;
  memberNumber: number;
  applyList?: (MailGroupApplication | MailGroupApplyEntry)[];
  clientExtraInfo?: { isMember?: boolean };
}

/** How a mail group is set up. */
export type MailGroupSettings = {
  name: string;
  /** The group's own address. */
  email: string;
  authority: MailGroupAuthority;
  /** Mail to the group waits for a reviewer. */
  needApprove: boolean;
  /** New members get a mail. */
  newMemberNotice: boolean;
  /** The group stands among the contacts. */
  contactShare: boolean;
  memberExitNeedApprove: boolean;
  mailGroupWhiteList: string[];
  approverList: string[];
  adminList: string[];
  memberOnlyVisibleToAdmin?: boolean;
};
