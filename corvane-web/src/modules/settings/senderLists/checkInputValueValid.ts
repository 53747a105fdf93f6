import { trimAddress } from 'corvane-spec';
import { isCorvaneDomain, isCorvaneEmail } from 'corvane-utils';

/** "Example.com" and "@example.com" are the same entry. */
const normalize = (entry: string) => trimAddress(entry).toLowerCase().replace(/^@/, '');

export const isListed = (text: string, datalist: readonly string[]) =>
  datalist.some((entry) => normalize(entry) === normalize(text));

/** Whether a typed email address or domain may be added to a sender list. */
export function checkInputValueValid(text: string | undefined, datalist: readonly string[]) {
  const entry = trimAddress(text ?? '');
  if (!entry || isListed(entry, datalist)) return false;
  return isCorvaneDomain(entry) || isCorvaneDomain(`@${entry}`) || isCorvaneEmail(entry);
}
