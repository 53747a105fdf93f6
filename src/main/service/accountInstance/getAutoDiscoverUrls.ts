import type { UserStorage } from '../storage/index.ts';

/**
 * The autodiscover URLs of an account. The one that responded last comes first: an organisation may
 * be known to its own alone.
 */
export async function getAutoDiscoverUrls(
  userStorage: Pick<UserStorage, 'getAutoDiscoverUrl'>,
  configuredUrls: readonly string[],
): Promise<string[]> {
  const last = await userStorage.getAutoDiscoverUrl();
  return [...(last.isOk() && last.value ? [last.value] : []), ...configuredUrls];
}
