import { direct, gatewayPost, webmail } from './endpoint.ts';

/** Mail groups and groups. */
export const groupEndpoints = {
  GetMemberByMailGroup: webmail('mailGroup/searchMembers'),
  MailGroupAddMailGroupMembers: webmail('mailGroup/addMailGroupMembers'),
  MailGroupApplyMailGroup: webmail('mailGroup/applyMailGroup'),
  MailGroupAuditMailGroupMember: webmail('mailGroup/auditMailGroupMember'),
  MailGroupCreateMailGroup: webmail('mailGroup/saveMailGroup', gatewayPost('v2/groups')),
  MailGroupGetAllMailGroupAdminsAndApprovers: webmail('mailGroup/getAdminsAndApprovers'),
  MailGroupGetJoinedMailGroupList: webmail('mailGroup/getJoinedMailGroupList'),
  MailGroupGetMailGroupInfo: webmail('mailGroup/getMailGroupInfo'),
  MailGroupGetMailGroupMembers: webmail('mailGroup/getMailGroupMembers'),
  MailGroupGetMailGroupWhiteList: webmail('mailGroup/getMailGroupWhiteList'),
  MailGroupGetMyManagementMailGroupList: webmail('mailGroup/getMyManagementMailGroupList'),
  MailGroupGetOrganizationMailGroupList: webmail('mailGroup/getOrganizationMailGroupList'),
  MailGroupImportMailGroupMembers: direct('POST', 'corvane/internalLinks/importMembers.txt'),
  MailGroupRemoveMailGroupMembers: webmail('mailGroup/removeMailGroupMembers'),
  MailGroupSearchMailGroups: gatewayPost('v2/groups/search'),
  MailGroupUpdateMailGroup: webmail('mailGroup/saveMailGroup', gatewayPost('v2/groups/{email}')),

  GroupDeleteGroup: webmail('group/deleteGroup'),
  GroupExitGroupForAdministrator: webmail('group/exitGroupForAdministrator'),
  GroupExitGroupForMember: webmail('group/exitGroupForMember'),
  GroupGetAdministratorList: webmail('group/getAdministratorList'),
  GroupGetGroupInfo: webmail('group/getGroupInfo'),
  GroupGetGroupList: webmail('group/getGroupList'),
  GroupGetMemberList: webmail('group/getMemberList'),
  GroupMembersUpdate: webmail('group/updateMembers'),
  GroupRemoveMembers: webmail('group/removeMembers'),
  GroupSaveGroup: webmail('group/saveGroup'),
  GroupUpdateAdministrators: webmail('group/updateAdministrators'),
};
