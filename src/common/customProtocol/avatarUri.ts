/** Serves avatars. Includes the colon, like `URL.protocol`. */
export const avatarProtocol = 'corvane-desktop-avatar:';

/** The URI of the avatar of an email address, as one account sees it; `size` is in pixels. */
export function getAvatarUri(avatar: { accountId: string; address: string; size: number }): string {
  const { accountId, address, size } = avatar;
  return `${avatarProtocol}//avatar?${new URLSearchParams({ accountId, address, size: `${size}` })}`;
}

export function parseAvatarUri(uri: string): Parameters<typeof getAvatarUri>[0] | undefined {
  const { accountId, address, size } = Object.fromEntries(URL.parse(uri)?.searchParams ?? []);
  return accountId && address && Number(size) > 0
    ? { accountId, address, size: Number(size) }
    : undefined;
}
