import { randomUUID } from 'node:crypto';

const start = ';base64,';
const minLength = 10_000;
/** What follows a file. Anything else continues a URL that only looks like one. */
const afterFile = /^(?:$|["') <>]|\\"|&(?:quot|apos|#3[49]);)/;

/**
 * Changes a text without the large files that it embeds, and puts them back. Parsing them would block
 * the process, and they can't load anything.
 */
export function changeApartFromEmbeddedFiles(
  text: string,
  change: (shortText: string) => string,
): string {
  const files: string[] = [];
  const parts: string[] = [];
  const mark = randomUUID();
  const end = /[^\w+/=]/g;
  let position = 0;
  for (let at = text.indexOf(start); at >= 0; at = text.indexOf(start, position)) {
    const from = at + start.length;
    end.lastIndex = from;
    const to = end.exec(text)?.index ?? text.length;
    const isLarge = to - from >= minLength && afterFile.test(text.slice(to, to + 6));
    parts.push(text.slice(position, isLarge ? from : to), isLarge ? `${mark}${files.length}_` : '');
    if (isLarge) files.push(text.slice(from, to));
    position = to;
  }
  if (files.length === 0) return change(text);
  const shortText = parts.join('') + text.slice(position);
  const changed = change(shortText);
  if (changed === shortText) return text;
  const [first = '', ...others] = changed.split(mark);
  const restored = others.map((part) => {
    const length = part.indexOf('_');
    return (files[Number(part.slice(0, length))] ?? '') + part.slice(length + 1);
  });
  return first + restored.join('');
}
