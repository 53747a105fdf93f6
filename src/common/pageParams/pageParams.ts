import type { LanguageEntry } from 'corvane-utils';

/** What the main process tells every page in its address. */
export interface PageParams {
  /** Locale key of the language to show texts in. */
  language: string;
  supportedLangs: readonly LanguageEntry[];
}

/** The main window's page of a signed-in person. */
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

export interface PreferencePageParams extends PageParams {
  supportOpenAtLogin: boolean;
  supportHideStatusBarIcon: boolean;
}
