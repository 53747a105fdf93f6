import type { SettingsSDK } from 'corvane-core-sdk';
import { type EitherResult, ok } from 'corvane-err-utils';
import type {
  DelegateRelationship,
  SendMimeType,
  SharedMailboxTarget,
} from 'corvane-request-routes';
import { emailKey } from 'corvane-spec';
import type { TFunction } from 'i18next';
import { formatSendPermission } from '../delegation/permissions.ts';

export type AccountSource = { accountId: string; email: string };

export type AccountTargets = { account: AccountSource; targets: SharedMailboxTarget[] };

/** One path along which a signed-in account has access: directly, by department, by group. */
export interface Grant extends AccountSource {
  key: string;
  source: string;
  relationships: DelegateRelationship[];
  sendMimeType?: SendMimeType;
}

export type SharedMailboxEntry = { key: string; email: string; name?: string; grants: Grant[] };

type GetSdk = (
  accountId: string,
) => Promise<EitherResult<{ settingsSDK: Pick<SettingsSDK, 'listSharedWithMe'> }>>;

const pageSize = 100;
const relationshipOrder = ['LOGIN', 'SEND_AS', 'SEND_ON_BEHALF'] as const;

export async function loadAccountTargets(
  account: AccountSource,
  getAccountCoreSdk: GetSdk,
): Promise<EitherResult<AccountTargets>> {
  const sdk = await getAccountCoreSdk(account.accountId);
  if (sdk.isErr()) return sdk;
  const targets: SharedMailboxTarget[] = [];
  while (true) {
    const request = { userIdOrEmail: account.email, offset: targets.length, limit: pageSize };
    const page = await sdk.value.settingsSDK.listSharedWithMe(request);
    if (page.isErr()) return page;
    const { targets: received, total } = page.value;
    targets.push(...received);
    // A service may cap its pages below the limit, so the total decides where there is one.
    const isComplete = total === undefined ? received.length < pageSize : targets.length >= total;
    if (isComplete || received.length === 0) return ok({ account, targets });
  }
}

/** Lists each mailbox once; its grants stay apart. */
export function mergeSharedMailboxTargets(
  results: readonly AccountTargets[],
): SharedMailboxEntry[] {
  const mailboxes = new Map<string, SharedMailboxEntry>();
  for (const { account, targets } of results) {
    targets.forEach((target, index) => {
      const email = emailKey(target.email || target.value || '');
      if (!email) return;
      const key = `email:v1:${email}`;
      const mailbox = mailboxes.get(key) ?? { key, email, grants: [] };
      mailboxes.set(key, mailbox);
      mailbox.name ||= target.name;
      mailbox.grants.push({
        accountId: account.accountId,
        email: account.email,
        key: `${account.accountId}:${index}`,
        source: target.source ?? 'USER',
        relationships: relationshipOrder.filter((one) => target.relationships?.includes(one)),
        sendMimeType: target.sendMimeType,
      });
    });
  }
  return [...mailboxes.values()];
}

export function formatGrantPermissions(grant: Grant, t: TFunction): string[] {
  const login = grant.relationships.includes('LOGIN')
    ? [t('setting.accountAndSecurity.sharedMailbox.permission.login')]
    : [];
  return [...login, ...formatSendPermission(grant, t)];
}
