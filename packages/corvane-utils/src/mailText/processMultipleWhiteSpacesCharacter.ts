import { breakableSpaces } from './breakableSpaces.ts';

/** Keeps the runs of white space of a text visible where it is shown as text, not as HTML. */
export function processMultipleWhiteSpacesCharacter(text: string): string {
  return text.replace(/\s+/g, (run) => breakableSpaces(run.length, '\u00a0'));
}
