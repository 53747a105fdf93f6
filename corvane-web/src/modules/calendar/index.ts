/*
 * Declares the calendar's tabs and re-exports what the module offers to the rest of the web
 * client. Each tab joins a config, a title key and an icon with a loader for its view, so the list
 * can be built before the views are needed. The event detail and compose tabs share one title key.
 */
import { CalendarIcon } from 'corvane-component';
import { defineTab } from '#web/service/tabs/index.ts';
import { calendarTabConfig } from './calendarTabConfig.ts';
import { composeCalendarEventTabConfig } from './composeEventTabConfig.ts';
import { loadComposeEventTab } from './editor/index.ts';
import { eventDetailTabConfig } from './eventDetailTabConfig.ts';

export * from './actions/openResponseMail.ts';
export * from './calendarTabConfig.ts';
export * from './composeEventTabConfig.ts';
export * from './editor/index.ts';
export * from './eventDetailTabConfig.ts';
export * from './useCalendarReminderDelay.ts';

/**
 * The dynamic import puts off loading the reminders until the first call; later calls get the same
 * module.
 */
export const loadCalendarNotifications = () => import('./reminders/startCalendarNotifications.ts');

export const calendarTabs = [
  defineTab({
    config: calendarTabConfig,
    titleKey: 'shell.module.calendar',
    Icon: CalendarIcon,
    loadView: async () => (await import('./tab/CalendarModule.tsx')).CalendarModule,
  }),
  defineTab({
    config: eventDetailTabConfig,
    titleKey: 'shell.module.event',
    Icon: CalendarIcon,
    loadView: async () => (await import('./event/EventDetailTab.tsx')).EventDetailTab,
  }),
  defineTab({
    config: composeCalendarEventTabConfig,
    titleKey: 'shell.module.event',
    Icon: CalendarIcon,
    loadView: loadComposeEventTab,
  }),
];
