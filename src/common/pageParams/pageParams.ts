import type { LanguageEntry, SafeTimeZoneInfo } from 'corvane-utils';
import type { PrintMailRequest } from '../bridge/printMail.ts';

/** What the main process tells every page in its URL. */
export interface PageParams {
  /** Locale key of the language to show texts in. */
  language: string;
  supportedLangs: readonly LanguageEntry[];
}

/** The page on which a user signs in with an email address. */
export interface LoginPageParams extends PageParams {
  email?: string;
  /** Why the user has to sign in again, in the page's language. */
  notice?: string;
}

/** The page on which the people of one organisation sign in. */
export interface CustomLoginPageParams extends PageParams {
  domain?: string;
}

/** The page that stands while a saved login is resumed. */
export interface LoginingPageParams extends PageParams {
  email: string;
}

/** The main window's page of a signed-in user. */
export interface HomePageParams extends PageParams {
  apiHost: string;
  apiPrefix: string;
  features: {
    addtionalFontFamilies?: readonly string[];
    disableMailAttachmentPreview?: boolean;
    disablePrintMail?: boolean;
    multiAccount?: boolean;
    /** What the page itself keeps current; mail belongs to the main process. */
    rendererRefreshScope?: 'calendar-and-auxiliary';
  };
  appVersion: string;
  updaterEnabled: boolean;
}

export interface LoginFailedPageParams extends PageParams {
  /** An error code with a text in the page's language. */
  errorInfo: { code: string; message: string };
}

export interface AboutPageParams extends PageParams {
  appVersion: string;
  buildCommitId: string;
}

export interface PrivacyPolicyPageParams extends PageParams {
  policyUrl: string;
}

export interface PreferencePageParams extends PageParams {
  supportOpenAtLogin: boolean;
  supportHideStatusBarIcon: boolean;
}

export interface PrintMailPageParams extends PageParams, PrintMailRequest {
  timeZone: SafeTimeZoneInfo;
}

/** The window of a mail file. */
export interface PreviewEmlPageParams extends PageParams {
  filePath: string;
  displayConfig: { timeZone: SafeTimeZoneInfo; attachmentPosition: string };
}
