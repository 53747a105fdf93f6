const fieldPattern = (name: string) =>
  new RegExp(`^${name}[ \\t]*:((?:[^\\r\\n]|\\r?\\n[ \\t])*)`, 'im');

/** The first field of that name, as one line. */
export function readField(header: string, name: string): string {
  return (fieldPattern(name).exec(header)?.[1] ?? '').replace(/\r?\n/g, '').trim();
}

/** Replaces the field, or adds it. */
export function writeField(header: string, name: string, value: string): string {
  const line = `${name}: ${value}`;
  if (fieldPattern(name).test(header)) return header.replace(fieldPattern(name), () => line);
  return header ? `${header}\r\n${line}` : line;
}

/**
 * The bytes of a parameter, which can be written in numbered pieces and with percent codes
 * (RFC 2231).
 */
export function readParameter(field: string, name: string): string {
  const pattern = new RegExp(
    `(?:^|[;\\s])${name}(?:\\*(\\d{1,3}))?(\\*)?\\s*=\\s*(?:"((?:[^"\\\\]|\\\\.)*)"?|([^\\s;]+))`,
    'gi',
  );
  const pieces = Array.from(field.matchAll(pattern), (match) => {
    const [, number, isEncoded, quoted, plain = ''] = match;
    const text = quoted?.replace(/\\(.)/g, '$1') ?? plain;
    return { number, text: isEncoded ? decodePercent(text) : text };
  });
  const whole = pieces.find(({ number }) => number === undefined);
  if (whole) return whole.text;
  return pieces
    .sort((left, right) => Number(left.number) - Number(right.number))
    .map(({ text }) => text)
    .join('');
}

/** The charset and the language stand before the text. */
const decodePercent = (text: string) =>
  text
    .replace(/^[\w.:-]*'[\w-]*'/, '')
    .replace(/%([\da-f]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));
