/*
 * Works out the state of the picker's sources and gathers the data that its tree needs. The
 * caller's list of types is weighed against the account's switches to give each source a display
 * config. The user's department is found in two steps, first the user's details and then the
 * department they name, so its values arrive over several renders. Contact folders and the meeting
 * room root are looked up alongside.
 */
import { ContactFolderPermission } from 'corvane-core-sdk';
import { useMemo } from 'react';
import {
  useCoreSDK,
  useGlobalEnv,
  useIsOrgDirectoryEnable,
  useIsOrgSharedContactsEnable,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useContactsFoldersInfo } from '../data/listHooks.ts';
import { useLookup } from '../data/useLookup.ts';
import { useDepartmentData } from '../departments/useDepartmentApi.ts';
import { PeopleNavKey } from '../peopleNavigation.ts';
import { usePeopleDetail } from '../usePeopleDetail.ts';

export interface SourceDisplayConfig {
  displayMode: 'show' | 'hide' | 'grayOut';
  /** Why a greyed-out source cannot be used. */
  tooltipText?: string;
}

export type PickerSources = ReturnType<typeof usePickerSources>;

/**
 * Defined outside the hook so that the same array is passed on every render.
 */
const userScope = ['user'] as const;

/** Which sources the picker offers, from the caller's wish and the account's switches. */
export function usePickerSources(enablePeopleTypes: readonly PeopleNavKey[] | undefined) {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const hasDirectory = useIsOrgDirectoryEnable();
  const hasSharedContacts = useIsOrgSharedContactsEnable();
  const email = useUserSetting('email');
  const folders = useContactsFoldersInfo();

  // Without a list every type is wanted; an empty list wants none.
  const isWanted = (type: PeopleNavKey) => enablePeopleTypes?.includes(type) ?? true;
  // Example: with shared contacts turned off, a caller that lists them gets `grayOut` with a
  // tooltip, a caller without a list gets `hide`, and a caller whose list omits them gets `hide`
  // from the first check.
  function configure(type: PeopleNavKey, isAvailable = true): SourceDisplayConfig {
    if (!isWanted(type)) return { displayMode: 'hide' };
    if (isAvailable) return { displayMode: 'show' };
    // A caller that names the source would otherwise get an empty picker without a reason.
    if (!enablePeopleTypes) return { displayMode: 'hide' };
    return { displayMode: 'grayOut', tooltipText: t('people.picker.turnedOff') };
  }

  const showsDirectory = hasDirectory && isWanted(PeopleNavKey.Directory);
  // Without a visible directory the email is left undefined, as the department would have no place
  // in the tree.
  const me = usePeopleDetail({ email: showsDirectory ? email : undefined, scopes: userScope });
  // Only the first of the user's departments is used. The id is undefined while the details load
  // or if they failed.
  const myDepartmentId = me?.userInfoRes?.isOk()
    ? me.userInfoRes.value.departmentIds?.[0]
    : undefined;
  const myDepartment = useDepartmentData(myDepartmentId).data;

  const wantsRooms = isWanted(PeopleNavKey.MeetingRoom);
  const rooms = useLookup(peopleSDK.getRootMeetingRoomDepartment, wantsRooms || undefined);
  // While the root loads, rooms count as available only for a caller with a list, which avoids
  // greying them out too early; for others they stay hidden until the answer is in. An error
  // counts as available, so a failed lookup is not presented as a source that is turned off.
  const hasRooms = rooms.isLoading
    ? enablePeopleTypes !== undefined
    : Boolean(rooms.data ?? rooms.error);

  const configs = {
    directoryDisplayConfig: configure(PeopleNavKey.Directory, hasDirectory),
    mailGroupDisplayConfig: configure(PeopleNavKey.MailGroup, hasDirectory),
    personalContactDisplayConfig: configure(PeopleNavKey.Contacts),
    vipContactDisplayConfig: configure(PeopleNavKey.VipContacts),
    recentRecipientDisplayConfig: configure(PeopleNavKey.RecentRecipients),
    sharedContactDisplayConfig: configure(PeopleNavKey.SharedContacts, hasSharedContacts),
    meetingRoomDisplayConfig: configure(PeopleNavKey.MeetingRoom, hasRooms),
  };

  // Memoised on `enablePeopleTypes` by identity, so a caller that passes a new array on each
  // render gets a new `searchTypes` each time. Without the directory, both it and mail groups drop
  // out.
  const searchTypes = useMemo(() => {
    const { Directory, MailGroup, SharedContacts } = PeopleNavKey;
    const unavailable: PeopleNavKey[] = [
      ...(hasDirectory ? [] : [Directory, MailGroup]),
      ...(hasSharedContacts ? [] : [SharedContacts]),
    ];
    return (enablePeopleTypes ?? Object.values(PeopleNavKey)).filter(
      (type) => !unavailable.includes(type),
    );
  }, [enablePeopleTypes, hasDirectory, hasSharedContacts]);

  return {
    ...configs,
    searchTypes,
    allMailGroupsEntryDisable: useGlobalEnv('booleanConfig')?.mailgroupCompanyListEnable === false,
    contactFolderList: folders.dataList,
    /** Present while the folders have failed to load. */
    retryContactFolders: folders.error && folders.reload,
    unavaliableContactFoldersInfo: {
      folderIds: folders.dataList
        .filter(({ accessPermission }) => accessPermission === ContactFolderPermission.None)
        .map(({ id }) => id),
      tooltipText: t('people.picker.noAccess'),
    },
    isMyDepartmentLoading: showsDirectory && (me?.isLoading ?? true),
    myDepartmentId,
    myDepartmentMailGroupMailBox: myDepartment?.groupEmail
      ? { addr: myDepartment.groupEmail, name: myDepartment.name }
      : undefined,
    isMyDepartmentHasAccount: myDepartment?.hasUsers ?? false,
  };
}
