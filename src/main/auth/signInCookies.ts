import { ok } from 'corvane-err-utils';
import { jsonParse } from 'corvane-spec';
import type { HostCookie } from '../host/index.ts';
import { AppConfigKey } from '../service/storage/index.ts';
import type { AuthContext } from './authContext.ts';
import { withUserStorage } from './refreshToken.ts';

/**
 * Remembers what the service's sign-in page has left in the browser, to remove it with the account. Who
 * signs in again may have got only some of the cookies anew.
 */
export async function keepSignInCookies(
  { stores }: Pick<AuthContext, 'stores'>,
  email: string,
  cookies: readonly HostCookie[],
): Promise<void> {
  if (cookies.length === 0) return;
  const all = new Map<string, HostCookie>();
  for (const cookie of [...(await readSignInCookies({ stores }, email)), ...cookies]) {
    all.set(JSON.stringify([cookie.domain, cookie.path, cookie.name]), cookie);
  }
  await withUserStorage(stores, email, (storage) =>
    storage.setAppConfig(AppConfigKey.SignInCookies, JSON.stringify([...all.values()])),
  );
}

/**
 * Has the service's sign-in page ask who signs in next. It knows the given user, who has just signed in,
 * perhaps with cookies that it has renewed since.
 */
export async function forgetSignIn(
  { client, stores }: Pick<AuthContext, 'client' | 'stores'>,
  email: string,
): Promise<void> {
  const cookies = await readSignInCookies({ stores }, email);
  await client.cookies.removeOfPages(cookies, { withReplacements: true });
}

export async function readSignInCookies(
  { stores }: Pick<AuthContext, 'stores'>,
  email: string,
): Promise<HostCookie[]> {
  let cookies: HostCookie[] = [];
  await withUserStorage(stores, email, async (storage) => {
    const stored = await storage.getAppConfig(AppConfigKey.SignInCookies);
    if (stored.isErr()) return stored;
    const parsed = jsonParse(stored.value ?? '[]');
    if (parsed.isOk() && Array.isArray(parsed.value)) cookies = parsed.value;
    return ok();
  });
  return cookies;
}
