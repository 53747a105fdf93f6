import type { MailGroupAuthority } from 'corvane-interface';
import type { IUserProfile } from '../records/mailRecords.ts';

/** Mail groups and groups. */
export interface GroupRequests {
  GroupGetGroupList(parameters: Record<string, never>): {
    dataList?: { email: string; name: string }[];
  };
  MailGroupCreateMailGroup(parameters: MailGroupSettings): unknown;
  MailGroupGetMailGroupInfo(parameters: { address: string; loginEmail: string }): MailGroupInfo;
  MailGroupGetMailGroupMembers(parameters: {
    /** A JSON record with the group's `email`. */
    query: string;
    offset: number;
    length: number;
  }): { dataList: IUserProfile[]; total: number };
  MailGroupUpdateMailGroup(parameters: MailGroupSettings): unknown;
  MailGroupImportMailGroupMembers(parameters: {
    groupId: string;
    fileInfo: { name: string; content: Uint8Array<ArrayBuffer> };
  }): Record<string, never>;
}

export interface MailGroupInfo extends IUserProfile {
  admins?: IUserProfile[];
  memberOnlyVisibleToAdmin?: boolean;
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
