import type { SerializedResult } from 'corvane-err-utils';

type Fields = Record<string, unknown>;

/** How the service configures a client for one user; a start without network has an older copy. */
export interface RuntimeStartupData {
  /** The service's version and switches. */
  environment: Fields;
  userProfile: Fields;
  userSettings?: Fields;
  domainConfig: Fields;
}

/** Start-up data that has just come from the service. */
export interface IGlobalConfig extends RuntimeStartupData {
  browserSessionKey: unknown;
}

/** Whether start-up data has come from the service itself, and not from an earlier start. */
export function isIGlobalConfig(data: RuntimeStartupData): data is IGlobalConfig {
  return 'browserSessionKey' in data;
}

/** What an organisation allows in its people's clients. */
export interface AccountUiFeatures {
  e2eeMail: { allowDownload: boolean; allowForward: boolean; allowForwardAsAttachment: boolean };
  showTextWatermark: boolean;
  /** Whether the account can write end-to-end encrypted mail. */
  canEncryptMail: boolean;
}

/** Where an account's service is. */
export interface AccountServerInfo {
  /** The web-mail server's URL. */
  apiHost: string;
  /** The same with a slash at its end, so that paths can follow. */
  apiPrefix: string;
  serviceVersion: string;
  site: string;
}

/** The event that tells pages of new start-up data; its record is `{ accountId }`. */
export const RuntimeGlobalDataAvailableEventName = 'RuntimeGlobalDataAvailableEventName';

/** The start-up data of accounts, by account id. */
export interface GlobalDataContract {
  methods: {
    getRuntimeStartupSnapshot(
      accountId: string,
    ): SerializedResult<{ startupData: RuntimeStartupData; uiFeatures: AccountUiFeatures }>;
    getServerInfo(accountId: string): SerializedResult<AccountServerInfo>;
  };
  events: Record<never, never>;
}
