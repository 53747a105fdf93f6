/** Adds the redirect URL through which the service's page reports back to this one. */
export function entranceURLHandler({
  entranceURL,
  authKey,
}: {
  entranceURL: string;
  authKey: string;
}): string {
  const url = new URL(entranceURL);
  url.searchParams.set(
    'redirectURL',
    `post-message://?${new URLSearchParams({ origin: window.origin, authKey })}`,
  );
  return url.href;
}

export function isValidMessageData(data: unknown): data is { redirectURL: string } {
  return (
    typeof data === 'object' &&
    data !== null &&
    'redirectURL' in data &&
    typeof data.redirectURL === 'string'
  );
}

/** The token of a message that comes from the verification page and belongs to this run. */
export function readAccessToken(
  { origin, data }: Pick<MessageEvent<unknown>, 'origin' | 'data'>,
  { entranceURL, authKey }: { entranceURL: string; authKey: string },
): string | undefined {
  if (origin !== new URL(entranceURL).origin || !isValidMessageData(data)) return undefined;
  const query = URL.parse(data.redirectURL)?.searchParams;
  return (query?.get('authKey') === authKey && query.get('temporaryAccessToken')) || undefined;
}
