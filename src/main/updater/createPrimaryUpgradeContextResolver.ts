/*
 * Picks one account and returns its email with its upgrade server. It tries the primary account
 * first, then walks the account list in order and stops at the first with a ready configuration.
 * The resolver remembers its last success between calls.
 */
import type { EitherResult } from 'corvane-err-utils';

export interface PrimaryUpgradeContext {
  email: string;
  /** The organisation's own update server, if it has one. */
  upgradeServer: string | undefined;
}

/** Finds the account whose organisation decides on updates: the primary one, else the first ready one. */
export function createPrimaryUpgradeContextResolver(accounts: {
  getReadyCustomConfig(
    email: string,
  ): Promise<{ customConfig: Readonly<Record<string, string>> } | undefined>;
  getPersistedPrimaryEmail(): EitherResult<string | undefined>;
  listAccountEmails(): Promise<readonly string[]>;
}): () => Promise<PrimaryUpgradeContext | undefined> {
  // Stands in for the primary email only when reading the persisted one fails. A read that
  // succeeds without an email goes straight to the list.
  let lastResolved: string | undefined;

  async function resolve(email: string): Promise<PrimaryUpgradeContext | undefined> {
    const ready = await accounts.getReadyCustomConfig(email);
    if (!ready) return undefined;
    lastResolved = email;
    // An empty setting counts as no server.
    return { email, upgradeServer: ready.customConfig.upgradeServer || undefined };
  }

  return async () => {
    const persisted = accounts.getPersistedPrimaryEmail();
    const primary = persisted.isOk() ? persisted.value : lastResolved;
    const preferred = primary ? await resolve(primary) : undefined;
    if (preferred) return preferred;
    for (const email of await accounts.listAccountEmails()) {
      const context = await resolve(email);
      if (context) return context;
    }
    return undefined;
  };
}
