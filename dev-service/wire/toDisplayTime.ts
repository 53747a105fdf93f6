import { dayjs, getUtcOffsetMinutes } from 'corvane-utils';
import type { Call } from '../handlers/Handler.ts';

/**
 * For the fields that the service formats itself, in the time zone that the user has chosen. The
 * client puts them into its language's form.
 */
export function toDisplayTime(time: number, { accounts, mailbox }: Call): string {
  const timeZone = accounts.find(mailbox.account.email)?.settings.timeZoneIdV2;
  const offset = typeof timeZone === 'string' ? getUtcOffsetMinutes(time, timeZone) : undefined;
  const moment = offset?.isOk() ? dayjs(time).utcOffset(offset.value) : dayjs(time);
  return moment.format('YYYY-MM-DD HH:mm');
}
