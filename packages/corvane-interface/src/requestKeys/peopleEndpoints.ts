import {
  direct,
  gatewayGet,
  gatewayPost,
  read,
  readRecord,
  removal,
  repeatableWrite,
  webmail,
  withEffect,
  write,
} from './endpoint.ts';

/** Contacts, the organisation's directory, recipients and their display. */
export const peopleEndpoints = {
  ContactRemoveContact: removal(webmail('contacts/removeContact'), ['opTarget']),
  ContactsAcceptContactFolderShare: write(webmail('contacts/acceptContactFolderShare')),
  ContactsAddVipContact: repeatableWrite(webmail('contacts/addVipContact'), ['emails']),
  ContactsBatchSaveContact: write(webmail('contacts/batchSaveContact')),
  ContactsChangeContactFolderShareTo: repeatableWrite(
    webmail('contacts/changeContactFolderShareTo'),
    ['shareObject'],
  ),
  ContactsClearRecentRecipientList: repeatableWrite(webmail('contacts/clearRecentRecipientList')),
  ContactsCreateContactFolder: write(webmail('contacts/createContactFolder')),
  ContactsExportContacts: read(direct('GET', 'corvane/internalLinks/exportContacts')),
  ContactsGetContactDetail: read(webmail('contacts/getContactDetail')),
  ContactsGetContactDetailByEmailV2: read(gatewayPost('v2/me/contacts/listByEmails')),
  ContactsGetContactInfoByEmailAddress: read(webmail('contacts/getContactInfoByEmailAddress')),
  ContactsGetRecentRecipientList: read(webmail('contacts/getRecentRecipientList')),
  ContactsGetVipContactList: read(webmail('contacts/getVipContactList')),
  ContactsImportContacts: write(webmail('contacts/importContacts')),
  ContactsPrepareImport: repeatableWrite(
    direct('POST', 'corvane/internalLinks/prepareImportContacts'),
  ),
  ContactsQueryContactList: read(webmail('contacts/queryContactList')),
  ContactsQueryContactsFolders: read(webmail('contacts/queryContactsFolders')),
  ContactsRemoveContactFolder: removal(webmail('contacts/removeContactFolder'), ['parameters']),
  ContactsRemoveVipContacts: removal(webmail('contacts/removeVipContacts'), ['emails']),
  // With an id, it replaces the contact.
  ContactsSaveContact: withEffect(({ itemData }) =>
    readRecord(itemData).id ? 'repeatableWrite' : 'write',
  )(webmail('contacts/saveContact'), ['itemData']),
  ContactsUpdateContactFolder: repeatableWrite(webmail('contacts/updateContactFolder'), [
    'parameters',
  ]),

  DirectoryGetAccountsByUids: read(gatewayPost('v2/users/listByUids')),
  DirectoryGetAllDepartments: read(webmail('directory/getAllDepartments')),
  DirectoryGetDepartment: read(gatewayPost('v2/departments/get')),
  DirectoryGetDepartments: read(gatewayPost('v2/departments/listByIds')),
  DirectoryGetDepartmentsChain: read(gatewayPost('v2/departments/listChains')),
  DirectoryGetPeopleByEmails: read(gatewayPost('v2/people/listByEmails')),
  DirectoryGetRootDepartment: read(gatewayPost('v2/departments/getRoot')),
  DirectoryGetRootMeetingRoomDepartment: read(gatewayPost('v2/departments/getMeetingRoomRoot')),
  DirectoryGetRootSharedFolder: read(gatewayPost('v2/sharedContactFolders/getRoot')),
  DirectoryGetSharedContact: read(gatewayPost('v2/sharedContacts/get')),
  DirectoryGetSharedContactsList: read(gatewayPost('v2/sharedContacts/listByFolder')),
  DirectoryGetSharedFoldersChain: read(gatewayPost('v2/sharedContactFolders/listChains')),
  DirectoryGetSubDepartmentList: read(gatewayGet('v2/departments/{id}/departments')),
  DirectoryGetSubSharedFoldersList: read(gatewayGet('v2/sharedContactFolders/{id}/childFolders')),
  DirectoryGetSuggestedMeetingRooms: read(gatewayPost('v2/meetingRooms/listSuggestions')),
  DirectoryGetUserCustomFields: read(gatewayPost('v2/users/listCustomFields')),
  DirectorySearchSharedContactsList: read(gatewayPost('v2/sharedContacts/search')),
  GetMeetingRoomByKeyword: read(gatewayPost('v2/meetingRooms/search')),

  AccountGetAccountAliases: read(webmail('account/getAccountAliases')),
  AccountGetAccountList: read(
    webmail('account/getAccountList', gatewayGet('v2/departments/{departmentId}/users')),
  ),
  AccountGetAccountTeam: read(webmail('account/getAccountTeam')),
  AccountGetBatchContactSMIMEPublicKeys: read(gatewayGet('v2/smime/contacts/{email}')),
  BatchGetEmailInfo: read(gatewayPost('v2/emails/listByEmails')),
  GetDisplayInfoByEmail: read(gatewayGet('v2/me/displayInfoOf')),
  RecipientSearchPeople: read(webmail('recipient/searchPeople')),
  RecipientSearchRecipients: read(webmail('recipient/searchRecipients')),
  // Fills in the names of recipients; nothing is saved.
  RecipientSetRecipientName: read(webmail('recipient/setRecipientName')),
};
