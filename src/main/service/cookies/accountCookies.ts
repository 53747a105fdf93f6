import { emailKey } from 'corvane-spec';
import type { HostCookie } from '../../host/index.ts';
import type { CookieSession, CookieStore } from './hostCookie.ts';

/** The cookies of all accounts in the one browsing session that they share. */
export interface AccountCookies {
  /** The session in which an account sets its own cookies. The latest of a name is the one in use. */
  of(accountId: string): CookieSession;
  /** Removes an account's cookies. What they had replaced is in use again. */
  remove(accountId: string): void;
  /**
   * Returns a function that finds the cookies set since then by web pages. With those of the service's
   * sign-in page, its next visitor may be signed in without a password.
   */
  watchPages(): () => Promise<HostCookie[]>;
  /** Removes cookies of web pages, unless somebody else has replaced them, or also then. */
  removeOfPages(
    cookies: readonly HostCookie[],
    options?: { withReplacements: boolean },
  ): Promise<void>;
}

/** Domain cookies begin with a dot, also those that were set without one. */
const placeOf = ({ domain, path, name }: HostCookie) =>
  JSON.stringify([domain.replace(/^\./, ''), path, name]);

export function createAccountCookies(session: CookieStore): AccountCookies {
  /** By name and place, those of each account; the one in use comes last. */
  const cookies = new Map<string, Map<string, HostCookie>>();

  return {
    of(accountId) {
      const owner = emailKey(accountId);
      return {
        setCookie(cookie) {
          const place = placeOf(cookie);
          const owned = cookies.get(place) ?? new Map<string, HostCookie>();
          cookies.set(place, owned);
          owned.delete(owner);
          if (cookie.expires === undefined) owned.set(owner, cookie);
          return session.setCookie(cookie);
        },
      };
    },

    remove(accountId) {
      const owner = emailKey(accountId);
      const changes: Promise<void>[] = [];
      for (const owned of cookies.values()) {
        const cookie = owned.get(owner);
        const isInUse = [...owned.keys()].at(-1) === owner;
        owned.delete(owner);
        if (!cookie || !isInUse) continue;
        const replaced = [...owned.values()].at(-1);
        changes.push(session.setCookie(replaced ?? { ...cookie, expires: 0 }));
      }
      // Fails when the application quits, whose session ends with these cookies before its accounts do.
      void Promise.allSettled(changes);
    },

    watchPages() {
      const listing = session.getCookies().catch(() => []);
      return async () => {
        const values = new Map((await listing).map((cookie) => [placeOf(cookie), cookie.value]));
        const present = await session.getCookies();
        return present.filter(
          (cookie) =>
            values.get(placeOf(cookie)) !== cookie.value && !cookies.get(placeOf(cookie))?.size,
        );
      };
    },

    async removeOfPages(removed, { withReplacements } = { withReplacements: false }) {
      if (removed.length === 0) return;
      const values = new Map(removed.map((cookie) => [placeOf(cookie), cookie.value]));
      const present = await session.getCookies();
      const own = present.filter((cookie) => {
        const value = values.get(placeOf(cookie));
        return value === cookie.value || (withReplacements && value !== undefined);
      });
      await Promise.all(own.map((cookie) => session.removeCookie(cookie)));
    },
  };
}
