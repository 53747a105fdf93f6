import { advanceTimeToHalfOrFull } from 'corvane-core-sdk';
import type { AutoReplySettings } from 'corvane-request-routes';
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import { concatDateWithTime, splitDateAndTime } from '#web/components/dateTime/timeOfDay.ts';

/** Dates are "YYYY-MM-DD" and times "HH:mm", on the clock of the account's time zone. */
export interface AutoReplyForm
  extends Pick<AutoReplySettings, 'enabled' | 'autoReplyContent' | 'onlyReplyToContacts'> {
  autoReplyBeginDate: string;
  autoReplyBeginTime: string;
  autoReplyEndDate: string;
  autoReplyEndTime: string;
}

/** While the reply is off or its period is over, proposes a week from the next half hour. */
export function toAutoReplyForm(
  { autoReplyBegin, autoReplyEnd, ...settings }: AutoReplySettings,
  { timeZone, now }: { timeZone: SafeTimeZoneInfo; now: number },
): AutoReplyForm {
  const enabled = settings.enabled && autoReplyEnd > now;
  const utcOffset = dayjs.safeTz(now, timeZone).utcOffset();
  const proposedBegin = advanceTimeToHalfOrFull(now, utcOffset);
  const begin = splitDateAndTime(enabled ? autoReplyBegin : proposedBegin, timeZone);
  // By the calendar, since elapsed time would end at another hour when the clocks change.
  const proposedEnd = dayjs.safeTz(proposedBegin, timeZone).add(7, 'day').valueOf();
  const end = splitDateAndTime(enabled ? autoReplyEnd : proposedEnd, timeZone);
  return {
    ...settings,
    enabled,
    autoReplyBeginDate: begin.date,
    autoReplyBeginTime: begin.time,
    autoReplyEndDate: end.date,
    autoReplyEndTime: end.time,
  };
}

export function toAutoReplySettings(
  form: AutoReplyForm,
  { timeZone, defaultText }: { timeZone: SafeTimeZoneInfo; defaultText: string },
): AutoReplySettings {
  return {
    enabled: form.enabled,
    onlyReplyToContacts: form.onlyReplyToContacts,
    autoReplyContent: form.autoReplyContent.trim() || defaultText,
    autoReplyBegin: concatDateWithTime(form.autoReplyBeginDate, form.autoReplyBeginTime, timeZone),
    autoReplyEnd: concatDateWithTime(form.autoReplyEndDate, form.autoReplyEndTime, timeZone),
  };
}
