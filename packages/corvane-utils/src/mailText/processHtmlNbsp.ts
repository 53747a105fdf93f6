import { breakableSpaces } from './breakableSpaces.ts';

const entity = '&nbsp;';

/** Lets the lines of mail HTML wrap at runs of `&nbsp;` that stand between two words. */
export function processHtmlNbsp(html: string): string {
  return html.replace(
    /(.)((?:&nbsp;)+)(.)/g,
    (match, before: string, run: string, after: string) =>
      /[\s<>]/.test(before + after)
        ? match
        : before + breakableSpaces(run.length / entity.length, entity) + after,
  );
}
