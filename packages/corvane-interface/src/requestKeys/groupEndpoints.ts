import { direct, gatewayPost, read, webmail, write } from './endpoint.ts';

/** Mail groups and groups. */
export const groupEndpoints = {
  GetMemberByMailGroup: read(webmail('mailGroup/searchMembers')),
  MailGroupAddMailGroupMembers: write(webmail('mailGroup/addMailGroupMembers')),
  MailGroupApplyMailGroup: write(webmail('mailGroup/applyMailGroup')),
  MailGroupAuditMailGroupMember: write(webmail('mailGroup/auditMailGroupMember')),
  MailGroupCreateMailGroup: write(webmail('mailGroup/saveMailGroup', gatewayPost('v2/groups'))),
  MailGroupGetAllMailGroupAdminsAndApprovers: read(webmail('mailGroup/getAdminsAndApprovers')),
  MailGroupGetJoinedMailGroupList: read(webmail('mailGroup/getJoinedMailGroupList')),
  MailGroupGetMailGroupInfo: read(webmail('mailGroup/getMailGroupInfo')),
  MailGroupGetMailGroupMembers: read(webmail('mailGroup/getMailGroupMembers')),
  MailGroupGetMailGroupWhiteList: read(webmail('mailGroup/getMailGroupWhiteList')),
  MailGroupGetMyManagementMailGroupList: read(webmail('mailGroup/getMyManagementMailGroupList')),
  MailGroupGetOrganizationMailGroupList: read(webmail('mailGroup/getOrganizationMailGroupList')),
  MailGroupImportMailGroupMembers: write(direct('POST', 'corvane/internalLinks/importMembers.txt')),
  MailGroupRemoveMailGroupMembers: write(webmail('mailGroup/removeMailGroupMembers')),
  MailGroupSearchMailGroups: read(gatewayPost('v2/groups/search')),
  MailGroupUpdateMailGroup: write(
    webmail('mailGroup/saveMailGroup', gatewayPost('v2/groups/{email}')),
  ),

  GroupDeleteGroup: write(webmail('group/deleteGroup')),
  GroupExitGroupForMember: write(webmail('group/exitGroupForMember')),
  GroupGetAdministratorList: read(webmail('group/getAdministratorList')),
  GroupGetGroupInfo: read(webmail('group/getGroupInfo')),
  GroupGetGroupList: read(webmail('group/getGroupList')),
  GroupGetMemberList: read(webmail('group/getMemberList')),
  GroupMembersUpdate: write(webmail('group/updateMembers')),
  GroupRemoveMembers: write(webmail('group/removeMembers')),
  GroupSaveGroup: write(webmail('group/saveGroup')),
};
