/** Whether a request goes to one of an account's API hosts. */
export function isAccountApiRequest({
  url,
  apiHosts,
}: {
  url: string;
  apiHosts: readonly string[];
}): boolean {
  const origin = URL.parse(url)?.origin;
  return origin !== undefined && apiHosts.some((host) => URL.parse(host)?.origin === origin);
}

export type ResponseHeaders = Readonly<Record<string, string | readonly string[] | undefined>>;

/** Lets the cookies of a response travel with requests of the application's pages. */
export function addSameSiteNoneToSetCookies(headers: ResponseHeaders): ResponseHeaders {
  const setCookies = headers['set-cookie'];
  if (setCookies === undefined) return headers;
  return {
    ...headers,
    'set-cookie': [setCookies]
      .flat()
      .map((text) => (text.includes('SameSite=none') ? text : `${text}; SameSite=None; Secure`)),
  };
}
