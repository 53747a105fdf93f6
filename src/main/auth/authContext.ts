import type { TFunction } from 'i18next';
import type { AccountInstancesController } from '../service/accountInstance/index.ts';
import type { AccountCookies } from '../service/cookies/index.ts';
import type { LocalStores } from '../service/storage/index.ts';
import type { AccountMarks } from './accountMarks.ts';

/** How this client introduces itself to the mail service. */
export interface ServiceClient {
  /** The edition's OAuth client id for this platform. */
  clientId: string;
  userAgent: string;
  appVersion: string;
  /** The edition's autodiscover URLs, in order. */
  autoDiscoverUrls: readonly string[];
  /** The cookies of the application's pages. */
  cookies: AccountCookies;
}

/** What all that signs people in and out works with. */
export interface AuthContext {
  stores: LocalStores;
  accounts: AccountInstancesController;
  marks: AccountMarks;
  client: ServiceClient;
  t: TFunction;
  /** The interface language, as the service writes languages: "zh-CN". */
  getLanguage(): string;
  /** Tells the pages that the list of accounts, or the state of one, has changed. */
  announceAccountList(): void;
}
