import { NumericBoolean } from '../utils/specialBoolean.ts';
import {
  direct,
  gatewayPost,
  read,
  removal,
  repeatableWrite,
  webmail,
  withEffect,
  write,
} from './endpoint.ts';

/** Mail groups and groups. */
export const groupEndpoints = {
  GetMemberByMailGroup: read(webmail('mailGroup/searchMembers')),
  MailGroupAddMailGroupMembers: repeatableWrite(webmail('mailGroup/addMailGroupMembers'), [
    'address',
  ]),
  MailGroupApplyMailGroup: write(webmail('mailGroup/applyMailGroup'), ['address']),
  MailGroupAuditMailGroupMember: write(webmail('mailGroup/auditMailGroupMember')),
  MailGroupCreateMailGroup: write(webmail('mailGroup/saveMailGroup', gatewayPost('v2/groups'))),
  MailGroupGetAllMailGroupAdminsAndApprovers: read(webmail('mailGroup/getAdminsAndApprovers')),
  MailGroupGetJoinedMailGroupList: read(webmail('mailGroup/getJoinedMailGroupList')),
  MailGroupGetMailGroupInfo: read(webmail('mailGroup/getMailGroupInfo')),
  MailGroupGetMailGroupMembers: read(webmail('mailGroup/getMailGroupMembers')),
  MailGroupGetMailGroupWhiteList: read(webmail('mailGroup/getMailGroupWhiteList')),
  MailGroupGetMyManagementMailGroupList: read(webmail('mailGroup/getMyManagementMailGroupList')),
  MailGroupGetOrganizationMailGroupList: read(webmail('mailGroup/getOrganizationMailGroupList')),
  MailGroupImportMailGroupMembers: repeatableWrite(
    direct('POST', 'corvane/internalLinks/importMembers.txt'),
    ['groupId'],
  ),
  MailGroupRemoveMailGroupMembers: removal(webmail('mailGroup/removeMailGroupMembers'), [
    'address',
  ]),
  MailGroupSearchMailGroups: read(gatewayPost('v2/groups/search')),
  MailGroupUpdateMailGroup: repeatableWrite(
    webmail('mailGroup/saveMailGroup', gatewayPost('v2/groups/{email}')),
    ['email'],
  ),

  GroupDeleteGroup: removal(webmail('group/deleteGroup'), ['addresses']),
  GroupExitGroupForMember: write(webmail('group/exitGroupForMember'), ['address']),
  GroupGetAdministratorList: read(webmail('group/getAdministratorList')),
  GroupGetGroupInfo: read(webmail('group/getGroupInfo')),
  GroupGetGroupList: read(webmail('group/getGroupList')),
  GroupGetMemberList: read(webmail('group/getMemberList')),
  GroupMembersUpdate: repeatableWrite(webmail('group/updateMembers'), ['address']),
  GroupRemoveMembers: removal(webmail('group/removeMembers'), ['address']),
  // Whoever has handed the administration over may save no more.
  GroupSaveGroup: withEffect(({ isCreate, adminList }) =>
    isCreate === NumericBoolean.False && adminList === undefined ? 'repeatableWrite' : 'write',
  )(webmail('group/saveGroup'), ['requestJson']),
};
