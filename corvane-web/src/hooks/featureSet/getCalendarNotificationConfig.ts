import { calculateServerAbilityValues, ServerVersionAbilityConfig } from 'corvane-utils';

/** Which reminder settings a server of this version has. Without a valid version, none. */
export function getCalendarNotificationConfig(version?: string) {
  const ability = calculateServerAbilityValues({
    version,
    serverVersionAbilityConfig: ServerVersionAbilityConfig,
  });
  return {
    enableCalendarNotificationSwitcher: ability.disableCalendarNotification,
    enableCalendarNotificationMode: ability.calendarNotificationMode,
  };
}
