export const HOLLBURN_INC_DOMAIN_SUFFIX = '@hollburn-inc.example';

export function isHollburnIncEmail(email: string | undefined): boolean {
  return email?.toLowerCase().endsWith(HOLLBURN_INC_DOMAIN_SUFFIX) ?? false;
}

/** Users of the affiliated firm are offered only their own colleagues among users and recommendations. */
export function filterHollburnRecipients<
  Profile extends { sourceType?: string; displayEmail?: string },
>(profiles: Profile[], currentUserEmail: string | undefined): Profile[] {
  if (!isHollburnIncEmail(currentUserEmail)) return profiles;
  return profiles.filter(
    ({ sourceType, displayEmail }) =>
      (sourceType !== 'USER' && sourceType !== 'RECOMMEND_CONTACT') ||
      isHollburnIncEmail(displayEmail),
  );
}
