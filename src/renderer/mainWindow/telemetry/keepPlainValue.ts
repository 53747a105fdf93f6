const isWord = (value: unknown) => typeof value === 'string' && /^[a-z._-]+$/i.test(value);
const isPlain = (value: unknown) =>
  typeof value === 'boolean' || typeof value === 'number' || isWord(value);

/**
 * What a field of an event may tell: a word such as a command's name, or the plain values of a JSON
 * record. Ids and addresses would tell which mail an event is about.
 */
export function keepPlainValue(field: string | undefined): string | undefined {
  if (!field?.startsWith('{')) return isWord(field) ? field : undefined;
  try {
    const entries = Object.entries(JSON.parse(field)).filter(([, value]) => isPlain(value));
    return entries.length > 0 ? JSON.stringify(Object.fromEntries(entries)) : undefined;
  } catch {
    return undefined;
  }
}
