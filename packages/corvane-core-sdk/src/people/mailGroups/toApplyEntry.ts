import type { MailGroupApplication, MailGroupApplyEntry } from 'corvane-request-routes';

/** Services differ in the form in which they list applications. */
export function toApplyEntry(
  application: MailGroupApplication | MailGroupApplyEntry,
): MailGroupApplyEntry {
  if ('applyTimestamp' in application) return application;
  const { email, displayName, displayEmail, id, applyTime, clientExtraInfo } = application;
  return {
    email,
    displayName,
    displayEmail,
    id,
    applyToExit: clientExtraInfo?.isExit === '1',
    applyTimestamp: applyTime,
  };
}
