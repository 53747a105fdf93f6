/*
 * Converts between the expiry time stored for a password and the option and day that a form edits,
 * with the Unix epoch or no time at all meaning no expiry.
 */
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import { toPickerDay } from '#web/components/dateTime/DayPicker.tsx';

export const NEVER_EXPIRE_TIME = new Date(0).toISOString();

export type Expiry = { option: 'infinite' | 'custom'; day?: ReturnType<typeof dayjs> };

export const neverExpires = (expireTime: string | undefined) =>
  !expireTime || Date.parse(expireTime) === 0;

/**
 * A custom choice without a day has to be caught here, since toExpireTime would turn it into
 * NEVER_EXPIRE_TIME.
 */
export const isIncomplete = ({ option, day }: Expiry) => option === 'custom' && !day;

/** A password lasts until the end of its day in the user's time zone. */
export const toExpireTime = ({ day }: Expiry, timeZone: SafeTimeZoneInfo) =>
  day
    ? dayjs.safeTz(day.format('YYYY-MM-DD'), timeZone).endOf('day').toISOString()
    : NEVER_EXPIRE_TIME;

export const toExpiry = (expireTime: string | undefined, timeZone: SafeTimeZoneInfo): Expiry =>
  expireTime && !neverExpires(expireTime)
    ? { option: 'custom', day: toPickerDay(Date.parse(expireTime), timeZone) }
    : { option: 'infinite' };
