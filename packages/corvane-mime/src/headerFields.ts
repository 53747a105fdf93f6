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

export function readParameter(field: string, name: string): string {
  const pattern = new RegExp(
    `(?:^|[;\\s])${name}\\s*=\\s*(?:"((?:[^"\\\\]|\\\\.)*)"?|([^\\s;]+))`,
    'i',
  );
  const [, quoted, plain = ''] = pattern.exec(field) ?? [];
  return quoted?.replace(/\\(.)/g, '$1') ?? plain;
}
