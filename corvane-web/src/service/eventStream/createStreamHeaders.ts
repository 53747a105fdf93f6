import type { CoreSDK } from '#web/hooks/index.ts';

export interface StreamAccount {
  accessTokenManager: CoreSDK['accessTokenManager'];
  /** Resolves to the language tag in which the service should respond. */
  getAcceptLanguage: () => Promise<string>;
}

/** Returns the `getHeaders` of a stream that the page opens at the account's service. */
export const createStreamHeaders =
  ({ accessTokenManager, getAcceptLanguage }: StreamAccount) =>
  async () => {
    const token = await accessTokenManager.getAccessToken();
    const language = await getAcceptLanguage();
    return token.applyOnOk((value) => ({
      Authorization: `Bearer ${value}`,
      'Accept-Language': language,
    }));
  };
