import { useFeatureSet } from './FeatureSetProvider.tsx';

/** Whether the user has turned off the reminders of calendar events, for the whole window. */
export function useRemindersDisabled(): boolean {
  const { showCalendarNotificationInSetting, disableCalendarNotification } = useFeatureSet();
  return Boolean(showCalendarNotificationInSetting && disableCalendarNotification);
}
