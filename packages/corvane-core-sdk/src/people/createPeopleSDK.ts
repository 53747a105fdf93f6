/*
 * Builds the object through which an app reaches contacts, mail groups, the directory and
 * searches. One `deps` object is shared by its parts, so they use the same folder model and VIP
 * list. Functions that take `deps` first are bound to it, while parts with a cache are created
 * once here. Change events clear the caches that would go stale, and `dispose` ends the
 * subscriptions and empties the caches.
 */
import { observable } from 'corvane-utils';
import { bindDeps } from '../base/bindDeps.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { createContactInfoAPI } from './contacts/ContactInfoReactiveModel.ts';
import { getAllContactList, getContactListRM } from './contacts/ContactListReactiveModel.ts';
import * as contactOperations from './contacts/contactOperations.ts';
import { getExportContactsUrl, importContacts } from './contacts/contactTransfer.ts';
import { onContactsChange, onContactsSettled } from './contacts/onContactsChange.ts';
import * as recent from './contacts/recentRecipients.ts';
import * as vip from './contacts/vipContacts.ts';
import { getAttachmentRecordsRM } from './detail/getAttachmentRecordsRM.ts';
import { createPeopleDetailRMFactory } from './detail/peopleDetail.ts';
import * as accounts from './directory/accounts.ts';
import { getDepartmentChainFnGenerator } from './directory/departmentChain.ts';
import * as departments from './directory/departments.ts';
import * as shared from './directory/sharedContacts.ts';
import { createDisplayInfoCache } from './displayInfo.ts';
import { ContactsFoldersReactiveModel } from './folders/ContactsFoldersReactiveModel.ts';
import * as folderOperations from './folders/folderOperations.ts';
import { settledValue } from './lookupCache.ts';
import { createMailGroupInfoAPI } from './mailGroups/MailGroupInfoReactiveModel.ts';
import {
  createManageMailGroupListAPI,
  MailGroupListReactiveModel,
} from './mailGroups/MailGroupListReactiveModel.ts';
import * as members from './mailGroups/mailGroupMembers.ts';
import * as mailGroupOperations from './mailGroups/mailGroupOperations.ts';
import { onMailGroupsChange } from './mailGroups/onMailGroupsChange.ts';
import type { PeopleDeps } from './peopleDeps.ts';
import * as recipientLookups from './recipients/recipientLookups.ts';
import { createSearchMailGroupListRMAPI } from './search/mailGroupSearch.ts';
import { createSearchMeetingRoomRMAPI } from './search/meetingRoomSearch.ts';
import * as searches from './search/peopleSearches.ts';

/**
 * Derived from the returned object, so adding, renaming or removing a key below changes the public
 * type directly.
 */
export type PeopleSDK = ReturnType<typeof createPeopleSDK>;

export function createPeopleSDK(sdkDeps: SdkDeps) {
  let contactsFolders: ContactsFoldersReactiveModel | undefined;
  // Gets the plain `sdkDeps`, because the extended `deps` below already needs this list's getter.
  const vipList = vip.createVipContactListAPI(sdkDeps);
  // Extends the SDK's dependencies with state that the people functions share. Pass this object on
  // and not `sdkDeps`, or a part would miss the shared getters and the counter of created mail
  // groups.
  const deps: PeopleDeps = {
    ...sdkDeps,
    // Creates the folder model on first use and returns the same one afterwards. After `dispose`
    // has cleared the variable, another call would create a new model.
    getContactsFoldersRM() {
      contactsFolders ??= new ContactsFoldersReactiveModel(sdkDeps);
      return contactsFolders;
    },
    getVipContactListRM: vipList.getVipContactListRM,
    createdMailGroupCount: observable(0),
  };

  const contactInfo = createContactInfoAPI(deps);
  const peopleDetail = createPeopleDetailRMFactory(deps);
  const mailGroupInfo = createMailGroupInfoAPI(deps);
  const displayInfo = createDisplayInfoCache(deps);
  const managedMailGroups = createManageMailGroupListAPI(deps);
  const directorySearch = searches.createSearchDirectoryAccountListRMAPI(deps);
  const personalContactSearch = searches.createSearchPersonalContactRMAPI(deps);
  const contactListSearch = searches.createSearchContactListRMAPI(deps);
  const peopleSearch = searches.createSearchPeopleRMAPI(deps);
  const roomSearch = createSearchMeetingRoomRMAPI(deps);
  const mailGroupSearch = createSearchMailGroupListRMAPI(deps);

  // These two searches are cleared on contact changes and on mail group changes alike, so results
  // of either kind can't linger in them.
  const resetMixedSearches = () => {
    contactListSearch.resetCache();
    peopleSearch.resetCache();
  };
  // Contact changes clear the searches at once but the display names only after the service has
  // caught up: with changes at 0 and 400 ms, the names are reset at about 1400 ms. Directory,
  // meeting room and mail group searches aren't cleared by these events, only by `dispose`.
  const subscriptions = [
    onContactsChange(deps, () => {
      personalContactSearch.resetCache();
      resetMixedSearches();
    }),
    // Names are cached for good, so an outdated one must not be loaded in between.
    onContactsSettled(deps, displayInfo.resetDisplayInfoCache),
    onMailGroupsChange(deps, resetMixedSearches),
  ];

  // Reachable through the SDK's own disposal and as a method of the result, so it has to bear
  // running twice. The second run finds `contactsFolders` undefined and skips it.
  function dispose(): void {
    // Comes first so that no event refills or resets anything during the cleanup. This also stops
    // a countdown that is still running for the display names.
    for (const unsubscribe of subscriptions) unsubscribe();
    vipList.resetCache();
    contactInfo.resetCache();
    peopleDetail.dispose();
    mailGroupInfo.resetCache();
    displayInfo.resetDisplayInfoCache();
    managedMailGroups.resetCache();
    // The folder model is in no cache, so it has to be deactivated by hand. The `?.` covers the
    // case that nobody has asked for folders.
    contactsFolders?.deactivate();
    contactsFolders = undefined;
    directorySearch.resetCache();
    personalContactSearch.resetCache();
    contactListSearch.resetCache();
    peopleSearch.resetCache();
    roomSearch.resetCache();
    mailGroupSearch.resetCache();
  }
  deps.onDispose(dispose);

  // Taken out of the spread because callers know this function as `acceptContactFoldeShare`. Left
  // in, it would be exposed under both names; changing the key would break those callers.
  const { acceptContactFolderShare, ...otherFolderOperations } = folderOperations;
  // With equal keys the later one wins, so a new function in one of the spread modules can be
  // hidden by an entry further down, or hide one from `displayInfo`.
  return {
    ...displayInfo,
    ...bindDeps(deps, {
      ...recipientLookups,
      ...contactOperations,
      ...mailGroupOperations,
      ...otherFolderOperations,
      acceptContactFoldeShare: acceptContactFolderShare,
      getContactListRM,
      getAllContactList,
      importContacts,
      getExportContactsUrl,
      getAttachmentRecordsRM,
      getMailGroupMembers: members.getMailGroupMembers,

      addVipContact: vip.addVipContact,
      removeVipContacts: vip.removeVipContacts,
      getAllVipContactList: vip.getAllVipContactList,
      getRecentRecipientListRM: recent.getRecentRecipientListRM,
      getAllRecentRecipientList: recent.getAllRecentRecipientList,
      clearRecentRecipientList: recent.clearRecentRecipientList,

      getAccountListRM: accounts.getAccountListRM,
      getAllAccountList: accounts.getAllAccountList,
      getAccountAliases: accounts.getAccountAliases,
      getAccountsByUids: accounts.getAccountsByUids,
      getTeamContacts: accounts.getTeamContacts,
      getAllDepartments: departments.getAllDepartments,
      getSubDepartmentList: departments.getSubDepartmentList,
      getDepartmentInfoByIds: departments.getDepartmentInfoByIds,

      getRootSharedFolder: shared.getRootSharedFolder,
      getSubSharedFolderList: shared.getSubSharedFolderList,
      getSharedContactFoldersChain: shared.getSharedContactFoldersChain,
      getSharedContactListRM: shared.getSharedContactListRM,
      getAllSharedContacts: shared.getAllSharedContacts,
      getSharedContactInfo: shared.getSharedContactInfo,
      searchSharedContactListRM: shared.searchSharedContactListRM,
      getSearchSharedContactList: shared.getSearchSharedContactList,
    }),

    getContactsFoldersRM: deps.getContactsFoldersRM,
    getVipContactListRM: deps.getVipContactListRM,
    getContactInfoRM: contactInfo.getContactInfoRM,
    getPeopleDetailRMByEmail: peopleDetail.getPeopleDetailRMByEmail,

    getMailGroupInfoRM: mailGroupInfo.getMailGroupInfoRM,
    getManageMailGroupListRM: managedMailGroups.getManageMailGroupListRM,
    // This getter and those down to `getMailGroupWhiteListRM` build a new model on each call.
    // Callers should hold on to the result, as a second call shares neither data nor loading state
    // with the first, and `dispose` here doesn't reach these models.
    getJoinedMailGroupListRM: () =>
      new MailGroupListReactiveModel(deps, 'MailGroupGetJoinedMailGroupList'),
    getCompanyMailGroupListRM: () =>
      new MailGroupListReactiveModel(deps, 'MailGroupGetOrganizationMailGroupList'),
    getMailGroupMembersRM: ({ address }: { address: string }) =>
      new members.MailGroupMembersReactiveModel(deps, address),
    // Takes named parameters but hands them to the constructor by position, address before
    // keyword. Both are strings, so the compiler wouldn't notice if they were swapped.
    getMailGroupMembersSearchRM: (params: { mailGroupDisplayEmail: string; keyword: string }) =>
      new members.MailGroupMembersSearchReactiveModel(
        deps,
        params.mailGroupDisplayEmail,
        params.keyword,
      ),
    getMailGroupAdminsAndApproversInfoRM: ({ email }: { email: string }) =>
      new members.MailGroupAdminsAndApproversInfoReactiveModel(deps, email),
    getMailGroupWhiteListRM: (address: string) =>
      new members.MailGroupWhiteListReactiveModel(deps, address),

    getRootDepartment: departments.getRootDepartmentFnGenerator(deps),
    getDepartmentInfo: departments.getDepartmentInfoFnGenerator(deps),
    getDepartmentChain: getDepartmentChainFnGenerator(deps),
    getRootMeetingRoomDepartment: departments.getRootMeetingRoomDepartmentFnGenerator(deps),

    getDirectoryAccountListRM: directorySearch.getSearchDirectoryAccountListRM,
    getSearchPersonalContactRm: personalContactSearch.getSearchPersonalContactRm,
    getSearchContactListRM: contactListSearch.getSearchContactListRM,
    getSearchPeopleRM: peopleSearch.getSearchPeopleRM,
    getSearchMailGroupListRM: mailGroupSearch.getSearchMailGroupListRM,
    searchMeetingRoomRM: roomSearch.searchMeetingRoomRM,
    /** Resolves to one page of rooms; a failure is in its `error`. */
    getSearchMeetingRoomByKeyword: (keyword: string, maxCount?: number, cursor?: string) =>
      settledValue(roomSearch.searchMeetingRoomRM({ keyword, maxCount, cursor })),

    dispose,
  };
}
