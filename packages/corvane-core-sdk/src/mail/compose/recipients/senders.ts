import type { SenderIdentities } from 'corvane-request-routes';
import { isSameEmail, type Person } from 'corvane-spec';
import { waitUpTo } from 'corvane-utils';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import { whenLoaded } from '../../../base/whenLoaded.ts';
import { SendMailType } from '../sendMailData.ts';

type SettingsDeps = Pick<SdkDeps, 'getUserSettingField' | 'getUserSettingRM'>;

export interface SenderOption {
  type: 'default' | keyof SenderIdentities;
  from: Person;
}

export interface SenderSubscription {
  get(): SenderOption[];
  /** Returns an unsubscribe function. */
  subscribe(listener: () => void): () => void;
}

export async function resolveDefaultSender(deps: SettingsDeps): Promise<Person> {
  const email = await deps.getUserSettingField('email');
  const { userSetting } = deps.getUserSettingRM().value;
  const { loginEmail, loginEmailAlias, defaultSenderEmail } = userSetting;
  return {
    email: defaultSenderEmail || (loginEmailAlias ? loginEmail : email) || email,
    name: userSetting.inscribedName || userSetting.displayName || '',
  };
}

/** The Reply-To of outgoing mail, when the user has set one. */
export async function resolveReplyToField(deps: SettingsDeps): Promise<Person[] | undefined> {
  const email = await deps.getUserSettingField('replyAddress');
  return email ? [{ email, name: (await resolveDefaultSender(deps)).name }] : undefined;
}

/** Lists the identities, with the default sender first and not repeated among the user's own. */
export function transformSenderOptions(
  senders: SenderIdentities,
  withDefaultSender?: Person,
): SenderOption[] {
  const options: SenderOption[] = [];
  if (withDefaultSender) options.push({ type: 'default', from: withDefaultSender });
  for (const type of ['alias', 'pop', 'mailBehalf', 'calendarBehalf'] as const) {
    const isOwn = type === 'alias' || type === 'pop';
    const ownSender = isOwn ? withDefaultSender : undefined;
    for (const { email, name } of senders[type]) {
      if (isSameEmail(ownSender?.email, email)) continue;
      options.push({ type, from: { email, name: name || ownSender?.name || '' } });
    }
  }
  return options;
}

/** A compose doesn't wait longer than this for what its user can do without. */
export const defaultsTimeoutMs = 1500;

/** Offers the identities that may send the given kind of mail, as soon as they have loaded. */
export async function resolveSenderSubscription(
  deps: Pick<SdkDeps, 'getSendersInfoRM'>,
  mailType: SendMailType,
  defaultSender: Person,
): Promise<SenderSubscription> {
  const senders = deps.getSendersInfoRM();
  await waitUpTo(defaultsTimeoutMs, whenLoaded(senders));
  const isEvent = mailType === SendMailType.ForwardEvent || mailType === SendMailType.ReplyEvent;
  const excluded = isEvent ? 'mailBehalf' : 'calendarBehalf';
  return {
    get: () =>
      transformSenderOptions(senders.value, defaultSender).filter(({ type }) => type !== excluded),
    subscribe: (listener) => senders.onUpdate(listener),
  };
}
