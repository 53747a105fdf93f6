import { dayjs } from 'corvane-utils';
import type { TFunction } from 'i18next';

export const NEVER_EXPIRE_TIME = new Date(0).toISOString();

export type Expiry = { option: 'infinite' | 'custom'; day?: ReturnType<typeof dayjs> };

const neverExpires = (expireTime: string | undefined) =>
  !expireTime || Date.parse(expireTime) === 0;

export const isIncomplete = ({ option, day }: Expiry) => option === 'custom' && !day;

/** A password lasts until the end of its day in local time. */
export const toExpireTime = ({ day }: Expiry) =>
  day?.endOf('day').toISOString() ?? NEVER_EXPIRE_TIME;

export const toExpiry = (expireTime: string | undefined): Expiry =>
  neverExpires(expireTime) ? { option: 'infinite' } : { option: 'custom', day: dayjs(expireTime) };

export function formatExpireTime(expireTime: string | undefined, t: TFunction): string {
  return neverExpires(expireTime)
    ? t('settings.copy.account.appPasswords.neverExpires')
    : dayjs(expireTime).format(t('datetime.format.ymd'));
}
