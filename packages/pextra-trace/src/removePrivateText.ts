import type { Fields } from './createTraceClient.ts';

/**
 * The fixed words that an error's text begins with. What follows can be a value from the user's
 * data, such as a subject, a folder's name or a path.
 */
export function keepFixedWords(text: string): string {
  const words = /^[A-Za-z ,.'-]*/.exec(text.replace(/['’].*/s, ''))?.[0] ?? '';
  const next = text.charAt(words.length);
  // "ann" of "ann@x.example", and "plan.pdf": a word that goes on is a part of a value.
  const whole = /[\p{L}\d_@/\\]/u.test(next) ? words.replace(/[^ ]*$/, '') : words;
  return whole.replace(/(?:^| )[^ ]*\.[^ .].*/s, '').trim();
}

/** Cuts the query and the fragment off every URL in a text: they hold tokens and typed text. */
export function cutUrlQueries(text: string): string {
  // Browsers encode spaces, quotation marks and angle brackets, and leave the other marks as typed.
  return text.replace(
    /([a-z][\w+.-]*:\/\/[^\s?#"<>]*)[?#][^\s"<>]*?(?=['),.;\]]*(?:[\s"<>]|$))/gi,
    '$1',
  );
}

/** A stack's frames without the message above them, and files without their folders. */
export function keepStackFrames(stack: string): string {
  return stack
    .split('\n')
    .filter((line) => /^\s*at /.test(line))
    .map((line) => cutUrlQueries(line.trim()).replace(/(?:[a-z-]+:\/\/)?[^\s()]*[/\\]/gi, ''))
    .join('\n');
}

const unsentFields = ['title', 'hash', 'query', 'referrer', 'username'];
/** Parameters, response and headers of a request. */
const unsentApiFields = ['p7', 'p8', 'p9'];

/** A page's record without anything that the user wrote, read or typed. */
export function removePrivateText(record: Fields): Fields {
  const safe: Fields = {};
  for (const [key, value] of Object.entries(record)) {
    safe[key] = typeof value === 'string' ? cutUrlQueries(value) : value;
  }
  const empty = [...unsentFields, ...(record.type === 'api' ? unsentApiFields : [])];
  for (const name of empty) if (name in safe) safe[name] = '';
  for (const name of ['message', 'msg']) {
    if (typeof safe[name] === 'string') safe[name] = keepFixedWords(safe[name]);
  }
  if (record.type === 'error') {
    for (const name of ['p1', 'p4', 'p7', 'p8', 'p9']) {
      if (typeof safe[name] !== 'string') continue;
      safe[name] = name === 'p1' ? safe[name].replace(/.*\//, '') : keepStackFrames(safe[name]);
    }
  }
  return safe;
}
