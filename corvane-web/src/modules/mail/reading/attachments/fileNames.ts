const maxSubjectLength = 80;

const programExtension =
  /\.(?:app|appimage|apk|bat|chm|cmd|com|command|cpl|deb|desktop|dmg|exe|hta|inf|jar|js|jse|lnk|msc|msi|msix|msp|pif|pkg|ps1|py|reg|rpm|run|scf|scr|sh|url|vb|vbe|vbs|ws|wsf|wsh)$/i;

/** Windows ignores dots and blanks at the end of a name, so "a.exe." is a program. */
const withoutForbiddenCharacters = (name: string) =>
  name.replace(/[\\/:*?"<>|\p{Cc}]/gu, '_').replace(/(?<![. ])[. ]+$/, '');

/** A sender's file name without anything that could choose its directory. */
export const toPlainFileName = (fileName: string) =>
  withoutForbiddenCharacters(fileName.split(/[\\/]/).at(-1) ?? '') || 'attachment';

/** Whether opening the file would run it. */
export const isProgramFile = (fileName: string) => programExtension.test(toPlainFileName(fileName));

export function getPackageFileName(subject: string | undefined, now = new Date()): string {
  const name = subject?.trim() || now.toString().replace(/ \(.*\)$/, '');
  return `${withoutForbiddenCharacters([...name].slice(0, maxSubjectLength).join('')) || '_'}.zip`;
}
