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
  const sharedContacts = useGlobalEnv('stringConfig')?.sharedContacts;
  const sharedContactsConfig = useMemo(
    () => (sharedContacts ? parseSharedContactsConfig(sharedContacts) : undefined),
    [sharedContacts],
  );
  return {
    enableAddContactsFromOrg: useFeatures('enableAddContactsFromOrg') !== 'false',
    enableContactCustomFields: departmentAPI,
    enableV2DepartmentAPI: departmentAPI,
    sharedContactsAvailableFromOrg: useFeatures('sharedContactsAvailableFromOrg') !== 'false',
    sharedContactsConfig,
    enableGetMeetingRoomByKeyword: meetingRoomAPI,
    enableGetSuggestionMeetingRoom: meetingRoomAPI,
    enableEventReminderEdit: updateEventRemindersAPI,
  };
}
