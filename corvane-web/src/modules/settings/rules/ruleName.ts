import type { ShownProfile } from 'corvane-request-routes';
import type { TFunction } from 'i18next';

type Named = Pick<ShownProfile, 'displayName'>;

/** Proposes a name for a rule that is made from a mail. `t` must not escape its values. */
export function createMailRuleDisplayNameFromMail(
  mail: { from?: Named; to?: readonly Named[]; cc?: readonly Named[]; subject?: string },
  t: TFunction,
): string {
  const keys = 'setting.mailSetting.mailFilterRule.ruleName';
  const { from, to = [], cc = [], subject } = mail;
  const [first, second] = [...to, ...cc];
  const parts = [
    from && t(`${keys}.from`, { from: from.displayName }),
    first && t(`${keys}.${second ? 'recipients' : 'recipient'}`, { recipient: first.displayName }),
    subject && t(`${keys}.subject`, { subject }),
  ].flatMap((part) => part || []);
  if (parts.length === 0) return '';
  const prefix = parts.reduce((left, right) => t('common.connect.comma', { left, right }));
  return t(`${keys}.input`, { prefix });
}
