import type { GrayConfigResponse } from './contracts/accountRequests.ts';

/** Whether the service has switched something on for an account; what it doesn't name is off. */
export function isGraySwitchOn({ grayItems }: GrayConfigResponse, key: string): boolean {
  return grayItems?.some((item) => item.grayKey === key && item.grayValue === 'true') ?? false;
}
