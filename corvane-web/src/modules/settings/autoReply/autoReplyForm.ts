import { advanceTimeToHalfOrFull } from 'corvane-core-sdk';
import type { AutoReplySettings } from 'corvane-request-routes';
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';

/** Dates are "YYYY-MM-DD" and times "HH:mm", on the clock of the account's time zone. */
export interface AutoReplyForm
  extends Pick<AutoReplySettings, 'enabled' | 'autoReplyContent' | 'onlyReplyToContacts'> {
  autoReplyBeginDate: string;
  autoReplyBeginTime: string;
  autoReplyEndDate: string;
  autoReplyEndTime: string;
}

const defaultPeriodMs = 7 * 24 * 60 * 60 * 1000;

/** While the reply is off, proposes a week from the next half hour. */
export function toAutoReplyForm(
  { autoReplyBegin, autoReplyEnd, ...settings }: AutoReplySettings,
  { timeZone, now }: { timeZone: SafeTimeZoneInfo; now: number },
): AutoReplyForm {
  const proposedBegin = advanceTimeToHalfOrFull(now);
  const begin = dayjs(settings.enabled ? autoReplyBegin : proposedBegin).safeTz(timeZone);
  const end = dayjs(settings.enabled ? autoReplyEnd : proposedBegin + defaultPeriodMs).safeTz(
    timeZone,
  );
  return {
    ...settings,
    autoReplyBeginDate: begin.format('YYYY-MM-DD'),
    autoReplyBeginTime: begin.format('HH:mm'),
    autoReplyEndDate: end.format('YYYY-MM-DD'),
    autoReplyEndTime: end.format('HH:mm'),
  };
}

export const hasWholePeriod = (form: AutoReplyForm) =>
  [
    form.autoReplyBeginDate,
    form.autoReplyBeginTime,
    form.autoReplyEndDate,
    form.autoReplyEndTime,
  ].every(Boolean);

export function toAutoReplySettings(
  form: AutoReplyForm,
  { timeZone, defaultText }: { timeZone: SafeTimeZoneInfo; defaultText: string },
): AutoReplySettings {
  const join = (date: string, time: string) =>
    dayjs.utc(`${date}T${time}`).safeTz(timeZone, true).valueOf();
  return {
    enabled: form.enabled,
    onlyReplyToContacts: form.onlyReplyToContacts,
    autoReplyContent: form.autoReplyContent.trim() || defaultText,
    autoReplyBegin: join(form.autoReplyBeginDate, form.autoReplyBeginTime),
    autoReplyEnd: join(form.autoReplyEndDate, form.autoReplyEndTime),
  };
}
