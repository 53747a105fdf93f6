/** The extended headers of a mail, under lower-case names. */
export function getMailHeaders(clientExtraInfo: object | undefined): Record<string, string> {
  return Object.fromEntries(
    Object.entries(clientExtraInfo ?? {}).flatMap(([name, value]) =>
      typeof value === 'string' ? [[name.toLowerCase(), value]] : [],
    ),
  );
}
