const domainEntry = /^@(?:[a-z\d](?:[a-z\d-]*[a-z\d])?\.)+[a-z][a-z\d-]*[a-z\d]$/i;

/** Whether a text is a whole mail domain as the service writes it: "@example.com". */
export function isCorvaneDomain(text: string | undefined): boolean {
  return text !== undefined && domainEntry.test(text);
}
