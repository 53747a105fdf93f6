import type { EitherResult } from 'corvane-err-utils';
import { emailKey } from 'corvane-spec';
import { VersionMutex } from 'corvane-utils';
import type { AccountInfo } from '#common/bridge/accountManager.ts';

/** Whom the application counts as its user, when several accounts are signed in. */
export interface PrimaryIdentity {
  email: string;
  serviceVersion: string;
  /** Nobody was known before in this run of the application. */
  isFirst: boolean;
}

export interface PrimaryIdentitySyncOptions {
  listAccountInfos(): Promise<EitherResult<AccountInfo[]>>;
  /** The account that the user has chosen. */
  getPreferredPrimary():
    | EitherResult<string | undefined>
    | Promise<EitherResult<string | undefined>>;
  resolveUserContext(
    accountId: string,
  ): Promise<{ email: string; serviceVersion: string } | undefined>;
  onChange(identity: PrimaryIdentity): void;
  /** No account is ready. */
  onUnavailable?(): void;
}

/** Makes the operation that finds the primary account again and reports a change of it. */
export function createMainPrimaryIdentitySync({
  listAccountInfos,
  getPreferredPrimary,
  resolveUserContext,
  onChange,
  onUnavailable,
}: PrimaryIdentitySyncOptions): () => Promise<void> {
  const runs = new VersionMutex();
  let appliedAccountId: string | undefined;
  let appliedEmail: string | undefined;
  let appliedServiceVersion: string | undefined;

  return async () => {
    const run = runs.update();
    const [accounts, preferred] = await Promise.all([listAccountInfos(), getPreferredPrimary()]);
    if (run.isExpired() || accounts.isErr()) return;

    const ready = accounts.value.filter(({ status }) => status === 'ready');
    const preferredId = emailKey((preferred.isOk() ? preferred.value : appliedAccountId) ?? '');
    const primary = ready.find(({ accountId }) => emailKey(accountId) === preferredId) ?? ready[0];
    if (!primary) {
      appliedServiceVersion = undefined;
      onUnavailable?.();
      return;
    }

    const user = await resolveUserContext(primary.accountId);
    if (run.isExpired() || !user) return;
    const { email, serviceVersion } = user;
    appliedAccountId = primary.accountId;
    if (email === appliedEmail && serviceVersion === appliedServiceVersion) return;
    const isFirst = appliedEmail === undefined;
    appliedEmail = email;
    appliedServiceVersion = serviceVersion;
    onChange({ email, serviceVersion, isFirst });
  };
}
