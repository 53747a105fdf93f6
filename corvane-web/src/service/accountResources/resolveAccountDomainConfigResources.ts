import type { AccountEndpoint } from '#web/hooks/host/coreSDK.tsx';

const resourceKeys = ['pageLogoVersion5Path', 'blankImagePath'] as const;

type DomainConfigResources = Partial<Record<(typeof resourceKeys)[number], unknown>>;

/**
 * Makes the pictures that an organisation chose absolute on its mail service. What cannot be
 * resolved is left out and named, so that the page falls back to its own picture.
 */
export function resolveAccountDomainConfigResources<Config extends DomainConfigResources>(
  domainConfig: Config,
  { apiOrigin }: Pick<AccountEndpoint, 'apiOrigin'>,
): { domainConfig: Config; invalidResourceKeys: string[] } {
  const resolved = { ...domainConfig };
  const invalidResourceKeys: string[] = [];
  for (const key of resourceKeys) {
    const path = domainConfig[key];
    // A blank path says that there is no logo.
    if (typeof path !== 'string' || path.trim() === '') continue;
    const url = URL.parse(path, `${apiOrigin.replace(/\/$/, '')}/`);
    if (url) {
      Object.assign(resolved, { [key]: url.href });
    } else {
      delete resolved[key];
      invalidResourceKeys.push(key);
    }
  }
  return { domainConfig: resolved, invalidResourceKeys };
}
