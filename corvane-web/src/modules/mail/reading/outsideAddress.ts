import { parseAddr } from 'corvane-spec';
import { useUserSetting } from '#web/hooks/index.ts';

function getDomain(address: string | undefined): string | undefined {
  const parsed = parseAddr(address ?? '');
  return parsed.isOk() ? parsed.value.domain.toLowerCase() : undefined;
}

/** Tests whether an address is outside the organisation. One that doesn't parse is. */
export function useIsOutsideAddress(): (address: string) => boolean {
  const email = useUserSetting('email');
  const userDomain = useUserSetting('domain')?.toLowerCase() ?? getDomain(email);
  const loginDomain = getDomain(useUserSetting('loginEmail'));
  return (address) => {
    const domain = getDomain(address);
    return domain === undefined || (domain !== userDomain && domain !== loginDomain);
  };
}
