import { useMemo } from 'react';
import { useFeatures, useGlobalEnv } from '../globalConfig/GlobalConfigProvider.tsx';
import { useServerAbility } from '../globalConfig/useServerAbility.ts';
import { parseSharedContactsConfig, type SharedContactsConfig } from './configParsers.ts';

export interface PeopleAndCalendarFeatures {
  enableAddContactsFromOrg?: boolean;
  enableContactCustomFields?: boolean;
  /** Departments load level by level from the gateway, instead of all at once. */
  enableV2DepartmentAPI?: boolean;
  /** Unlike the other switches, this one is on when absent. */
  sharedContactsAvailableFromOrg?: boolean;
  sharedContactsConfig?: SharedContactsConfig;
  /** The host can share items of the net drive. */
  enableShare?: boolean;
  enableGetMeetingRoomByKeyword?: boolean;
  enableGetSuggestionMeetingRoom?: boolean;
  enableEventReminderEdit?: boolean;
}

export function usePeopleAndCalendarFeatures(): PeopleAndCalendarFeatures {
  const { departmentAPI, meetingRoomAPI, updateEventRemindersAPI } = useServerAbility();
  const enableAddContactsFromOrg = useFeatures('enableAddContactsFromOrg') !== 'false';
  const sharedContactsAvailableFromOrg = useFeatures('sharedContactsAvailableFromOrg') !== 'false';
  const sharedContacts = useGlobalEnv('stringConfig')?.sharedContacts;
  return useMemo(
    () => ({
      enableAddContactsFromOrg,
      enableContactCustomFields: departmentAPI,
      enableV2DepartmentAPI: departmentAPI,
      sharedContactsAvailableFromOrg,
      sharedContactsConfig: sharedContacts ? parseSharedContactsConfig(sharedContacts) : undefined,
      enableGetMeetingRoomByKeyword: meetingRoomAPI,
      enableGetSuggestionMeetingRoom: meetingRoomAPI,
      enableEventReminderEdit: updateEventRemindersAPI,
    }),
    [
      departmentAPI,
      meetingRoomAPI,
      updateEventRemindersAPI,
      enableAddContactsFromOrg,
      sharedContactsAvailableFromOrg,
      sharedContacts,
    ],
  );
}
