/** Serves avatars. Includes the colon, like `URL.protocol`. */
export const avatarProtocol = 'corvane-desktop-avatar:';

interface Avatar {
  accountId: string;
  address: string;
  /** In pixels. */
  size: number;
  /** A new one fetches the picture again. */
  version?: string;
}

/** The URI of the avatar of an email address, as one account sees it. */
export function getAvatarUri({ accountId, address, size, version }: Avatar): string {
  const query = { accountId, address, size: `${size}`, ...(version && { version }) };
  return `${avatarProtocol}//avatar?${new URLSearchParams(query)}`;
}

export function parseAvatarUri(uri: string): Avatar | undefined {
  const { accountId, address, size, version } = Object.fromEntries(
    URL.parse(uri)?.searchParams ?? [],
  );
  return accountId && address && Number(size) > 0
    ? { accountId, address, size: Number(size), version }
    : undefined;
}
