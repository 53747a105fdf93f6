import { useUserAgent } from '../host/userAgent.ts';

/** @deprecated Take both functions from `useUserAgent`. */
export function useOpenLink() {
  const { openLinkExternal, openLinkInApp } = useUserAgent();
  return { openLinkExternal, openLinkInApp };
}
