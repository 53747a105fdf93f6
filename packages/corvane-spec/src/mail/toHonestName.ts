import { withoutInvisible } from '../toHonestFileName.ts';
import { isSameEmail } from './emailKey.ts';

const plainName = /^[ -?A-~]*$/;
const thinSpaces = /[\u2000-\u200a\u202f\u205f]/g;
const spacedAt = / ?@ ?(?=[^ @]{1,99}\.\p{L}{2})/gu;

/**
 * Senders choose their names freely. One that is or holds somebody else's email address would be taken for
 * that person, so the own address stands in its place.
 */
export function toHonestName(name: string, email: string, ...otherEmails: string[]): string {
  if (plainName.test(name)) return name;
  const shown = withoutInvisible(name);
  // Letters of other widths make up an address, too.
  const text = shown.replace(thinSpaces, '').normalize('NFKC').replace(/\s+/g, ' ');
  const words = text.replace(spacedAt, '@').split(/[ <>()[\]"',;:]+/);
  const ownEmails = [email, ...otherEmails];
  const isForeign = (word: string) =>
    /.@[^@]*\.\p{L}/u.test(word) && !ownEmails.some((own) => isSameEmail(own, word));
  return words.some(isForeign) ? email : shown;
}
