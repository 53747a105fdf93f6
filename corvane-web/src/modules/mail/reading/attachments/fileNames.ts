import { withoutDirectory } from 'corvane-spec';

const maxSubjectLength = 80;

/** Windows ignores dots and blanks at the end of a name, so "a.exe." is a program. */
const withoutForbiddenCharacters = (name: string) =>
  name.replace(/[\\/:*?"<>|\p{Cc}]/gu, '_').replace(/(?<![. ])[. ]+$/, '');

/** A sender's file name without anything that could choose its directory. */
export const toPlainFileName = (fileName: string) =>
  withoutForbiddenCharacters(withoutDirectory(fileName)) || 'attachment';

/** A subject may hold a slash, behind which the save dialog would begin the name. */
export const getMailFileName = (subject: string) =>
  `${withoutForbiddenCharacters(subject) || '_'}.eml`;

export function getPackageFileName(subject: string | undefined, now = new Date()): string {
  const name = subject?.trim() || now.toString().replace(/ \(.*\)$/, '');
  return `${withoutForbiddenCharacters([...name].slice(0, maxSubjectLength).join('')) || '_'}.zip`;
}
