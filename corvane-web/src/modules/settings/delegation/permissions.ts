/*
 * Translates between the relationships stored in a grant and what the forms and tables show.
 * `readPermissions` and `buildRelationships` convert in the two directions, and the remaining
 * functions pick translation keys or build the text of the permissions column. Going there and
 * back reduces a grant with both send rights to `SEND_AS`.
 */
import type { DelegateRelationship, SendMimeType, SharedMember } from 'corvane-request-routes';
import type { ParseKeys, TFunction } from 'i18next';

export type SendPermission = 'sendAs' | 'sendOnBehalf' | 'none';
export type DataPermission = 'login' | undefined;
export type SendRelationship = Exclude<DelegateRelationship, 'LOGIN'>;

/**
 * The order is fixed, with the send right before `LOGIN`. `none` and `undefined` add nothing, so
 * the result can be empty.
 */
export function buildRelationships(
  send: SendPermission,
  data: DataPermission,
): DelegateRelationship[] {
  const relationships: DelegateRelationship[] = [];
  if (send === 'sendAs') relationships.push('SEND_AS');
  if (send === 'sendOnBehalf') relationships.push('SEND_ON_BEHALF');
  if (data === 'login') relationships.push('LOGIN');
  return relationships;
}

/** "Send as" includes sending on behalf, so it wins when a grant has both. */
export function readPermissions(relationships: readonly DelegateRelationship[]): {
  sendPermission: SendPermission;
  dataPermission: DataPermission;
} {
  const onBehalf = relationships.includes('SEND_ON_BEHALF') ? 'sendOnBehalf' : 'none';
  return {
    sendPermission: relationships.includes('SEND_AS') ? 'sendAs' : onBehalf,
    dataPermission: relationships.includes('LOGIN') ? 'login' : undefined,
  };
}

/**
 * Anything but the three listed statuses, including a missing one, counts as approved.
 */
export function getStatusLabelKey(status: SharedMember['status']): ParseKeys {
  if (status === 'PENDING') return 'setting.accountAndSecurity.delegateMailbox.pending';
  if (status === 'REJECTED') return 'setting.accountAndSecurity.proxyAccess.status.rejected';
  if (status === 'EXPIRED') return 'setting.accountAndSecurity.proxyAccess.status.expired';
  return 'setting.accountAndSecurity.proxyAccess.status.approved';
}

export const getSendPermissionLabelKey = (permission: SendPermission): ParseKeys =>
  `setting.accountAndSecurity.proxyAccess.sendPermission.${permission}`;

/** Grants from before scopes existed cover both mail and calendar. */
export const readScope = ({ email = true, calendar = true }: SendMimeType = {}) => ({
  email,
  calendar,
});

/**
 * Expects at least one scope to be on: with both off the two are equal as well, and the key for
 * both would be returned. `formatSendPermission` rules that case out before it calls this.
 */
export function sendScopeKey(sendMimeType: SendMimeType | undefined): ParseKeys {
  const { email, calendar } = readScope(sendMimeType);
  if (email === calendar) return 'setting.accountAndSecurity.delegateMailbox.scope.both';
  return email ? 'misctext.mail' : 'setting.accountAndSecurity.delegateMailbox.scope.calendar';
}

type Rights = { relationships: readonly DelegateRelationship[]; sendMimeType?: SendMimeType };

/** Nothing for a grant that can send nothing. Pass an unescaped `t`. */
export function formatSendPermission(
  { relationships, sendMimeType }: Rights,
  t: TFunction,
): string[] {
  const { sendPermission } = readPermissions(relationships);
  const { email, calendar } = readScope(sendMimeType);
  // A send right whose scopes are both off can send nothing, so it is left out of the text.
  if (sendPermission === 'none' || !(email || calendar)) return [];
  const scope = t(sendScopeKey(sendMimeType));
  return [t(`setting.accountAndSecurity.delegateMailbox.permission.${sendPermission}`, { scope })];
}

/**
 * Without parts the joined string is empty, and the text for no permission is used instead.
 */
export const joinPermissions = (parts: readonly string[], t: TFunction) =>
  parts.join(t('setting.accountAndSecurity.delegateMailbox.permission.separator')) ||
  t('misctext.none');

/**
 * For `SEND_AS` and `LOGIN` with `{ calendar: false }`, the send part names mail as its scope, and
 * the login part follows after the separator.
 */
export function formatMemberPermissions(member: Rights, t: TFunction): string {
  const parts = formatSendPermission(member, t);
  if (member.relationships.includes('LOGIN')) {
    parts.push(t('setting.accountAndSecurity.proxyAccess.dataPermission.login'));
  }
  return joinPermissions(parts, t);
}
