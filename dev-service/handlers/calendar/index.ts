/*
 * Joins the handler tables for calendar folders, queries, events, reminders and online meetings
 * into one, so callers need to import only `calendarHandlers`.
 */
import { mergeTables } from 'corvane-interface';
import type { Handlers } from '../Handler.ts';
import { eventHandlers } from './eventHandlers.ts';
import { folderHandlers } from './folderHandlers.ts';
import { onlineMeetingHandlers } from './onlineMeetingHandlers.ts';
import { queryHandlers } from './queryHandlers.ts';
import { reminderHandlers } from './reminderHandlers.ts';

export const calendarHandlers: Handlers = mergeTables(
  folderHandlers,
  queryHandlers,
  eventHandlers,
  reminderHandlers,
  onlineMeetingHandlers,
);
