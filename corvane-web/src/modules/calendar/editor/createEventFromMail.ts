import type { CalendarSDK, ComposeEventReactiveModel, MailEventSource } from 'corvane-core-sdk';
import { getDefaultEventTimeFromNow } from '../buildDefaultEventTime.ts';

/** A new event with a mail's subject, text and files, and its correspondents as participants. */
export function createComposeEventRMFromMail(
  { calendarSDK }: { calendarSDK: CalendarSDK },
  mail: MailEventSource,
): ComposeEventReactiveModel {
  const model = calendarSDK.getComposeEventRM({ mail });
  // Unless the mail mentions another one.
  model.setEventTime(getDefaultEventTimeFromNow());
  return model;
}
