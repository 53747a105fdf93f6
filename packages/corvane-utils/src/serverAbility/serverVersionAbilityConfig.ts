/** The first server version that offers something, and the last one where it was taken away. */
export type ServerVersionRange = readonly [minimum: string, maximum?: string];

/** Abilities that only some server versions have, by name. */
export type ServerVersionAbilityConfig = Readonly<Record<string, ServerVersionRange>>;

/** The abilities that the client requests. A server without one still serves everything else. */
export const ServerVersionAbilityConfig = {
  getDisplayInfoByEmailAPI: ['5.0.0'],
  disableCalendarNotification: ['5.0.0'],
  calendarNotificationMode: ['5.1.0'],
  convertLegacyEventIdAPI: ['5.2.0'],
  updateEventRemindersAPI: ['5.2.0'],
  calendarScheduleAPI: ['5.0.0'],
  onlineMeetingAPI: ['5.2.0'],
  mailPageDensity: ['5.2.0'],
  mcpSettingApi: ['5.2.0'],
  sensitiveOperationAPI: ['13.1.0'],
  departmentAPI: ['5.1.0'],
  meetingRoomAPI: ['5.1.0'],
  v2HttpPush: ['5.1.0'],
  timeZoneV2Setting: ['5.1.0'],
  listFolderMessagesAPIFilterByStartEndTime: ['5.2.0'],
} as const satisfies ServerVersionAbilityConfig;
