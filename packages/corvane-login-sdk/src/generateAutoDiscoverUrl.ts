import { parse } from 'tldts';

/** The URL at which an organisation's domain would respond autodiscover, if it has one. */
export function generateAutoDiscoverUrlFromDomain(domain: string): string | undefined {
  const baseDomain = registrableDomain(domain);
  return baseDomain && `https://mail-auth.${baseDomain}/autoDiscover`;
}

/** The same for the domain of a mail address. */
export function generateAutoDiscoverUrlFromEmail(email: string): string | undefined {
  const [, domain, ...rest] = email.split('@');
  return domain === undefined || rest.length > 0
    ? undefined
    : generateAutoDiscoverUrlFromDomain(domain);
}

/**
 * The part of a domain that its owner registered. Anybody can register a name below a public suffix
 * such as "co.uk", and whoever responds here is told the user's refresh token.
 */
function registrableDomain(domain: string): string | undefined {
  const {
    domain: registrable,
    hostname,
    publicSuffix,
    isIcann,
    isPrivate,
  } = parse(domain, {
    allowPrivateDomains: true,
  });
  if (registrable) return registrable;
  const isLocalName = hostname !== null && hostname === publicSuffix && !isIcann && !isPrivate;
  return isLocalName ? hostname : undefined;
}
