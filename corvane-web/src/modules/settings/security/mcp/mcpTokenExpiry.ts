/*
 * Turns a chosen token lifetime into the seconds requested at creation, and a stored expiry into
 * an expired check and a display text.
 */
import type { McpToken } from 'corvane-request-routes';
import type { TFunction } from 'i18next';

/**
 * This is 18,250 days, half of what 'never' requests, so 36,500 days reads as infinite and 365 as
 * a date.
 */
const MCP_TOKEN_NEVER_EXPIRE_DISPLAY_THRESHOLD_DAYS = 50 * 365;

const dayMs = 24 * 60 * 60 * 1000;

/** Lifetimes in days. The service has no "never", so that option is a hundred years. */
export const ExpireTimeOptions = [30, 90, 365, 'never'] as const;
export type ExpireTimeOption = (typeof ExpireTimeOptions)[number];

/** In seconds. */
export function getMcpTokenExpireIn(option: ExpireTimeOption): number {
  // For example, 30 days gives 2,592,000 seconds.
  return ((option === 'never' ? 100 * 365 : option) * dayMs) / 1000;
}

export const isMcpTokenExpired = (expireTime: string) => Date.parse(expireTime) <= Date.now();

export function formatMcpTokenExpireTime({
  createTime,
  expireTime,
  t,
  formatFullTime,
}: Pick<McpToken, 'createTime' | 'expireTime'> & {
  t: TFunction;
  formatFullTime: (time: number) => string;
}): string {
  const expiry = Date.parse(expireTime);
  if (Number.isNaN(expiry)) return t('misctext.unknown');
  if ((expiry - Date.parse(createTime)) / dayMs >= MCP_TOKEN_NEVER_EXPIRE_DISPLAY_THRESHOLD_DAYS) {
    return t('setting.accountAndSecurity.securityInfo.clientPassword.expireTime.infinite');
  }
  return formatFullTime(expiry);
}
