/** The affiliated firm's mail domain where the edition sets no other. */
export const HOLLBURN_INC_DOMAIN_SUFFIX = '@hollburn-inc.example';

export function isHollburnIncEmail(
  email: string | undefined,
  domainSuffix = HOLLBURN_INC_DOMAIN_SUFFIX,
): boolean {
  return email?.toLowerCase().endsWith(domainSuffix.toLowerCase()) ?? false;
}

/** Users of the affiliated firm are offered only their own colleagues among users and recommendations. */
export function filterHollburnRecipients<
  Profile extends { sourceType?: string; displayEmail?: string },
>(profiles: Profile[], currentUserEmail: string | undefined, domainSuffix?: string): Profile[] {
  if (!isHollburnIncEmail(currentUserEmail, domainSuffix)) return profiles;
  return profiles.filter(
    ({ sourceType, displayEmail }) =>
      (sourceType !== 'USER' && sourceType !== 'RECOMMEND_CONTACT') ||
      isHollburnIncEmail(displayEmail, domainSuffix),
  );
}
