import queryString from 'query-string';

type Avatar = {
  /** The service's URL; its path ends in a slash. */
  base: string;
  size?: number;
  dataId?: string;
  email?: string;
  shape?: string;
};

/** The URL of a user's picture on the account's service. This client's pages use `MailAvatar`. */
export function buildAvatarUrl({ base, size, dataId, email, shape }: Avatar): string {
  const query = queryString.stringify(
    {
      ri: '/corvane/internalLinks/refreshToken',
      sw: size,
      m: dataId,
      e: email,
      sp: shape === 'square' ? 'sq' : '',
    },
    { sort: false },
  );
  return new URL(`attachment/downloadex?et=avatar&${query}`, base).href;
}
