import type { TokenSet } from 'corvane-design-tokens';
import type { LanguageEntry, SafeTimeZoneInfo } from 'corvane-utils';

/** What an edition of the application fixes at build time. Nothing changes it at run time. */
export interface CustomConfiguration {
  /** OAuth client id by platform. */
  clientIds: Readonly<Record<string, string>>;
  /** The application's own URL scheme, which the system hands to it. */
  scheme: string;
  appId: string;
  /** Names the folder of the user's data. Editions with different names run side by side. */
  profileName: string;
  /** Key of the application's name among the main process's texts. */
  appNameLanguageKey: 'app.desktop.standard.appname';
  /** Whether mail can be end-to-end encrypted, which needs a `securityMiddleware` too. */
  isMailCryptoSupported: boolean;
  /** The library behind encrypted mail. "development" proves the client's side only. */
  securityMiddleware?: 'development';
  /** False: no process reports anything about what users do. */
  isAllowUploadUserActivityRecord: boolean;
  /** Where usage and errors are reported; what has no address here is never created. */
  telemetry?: TelemetryAddresses;
  isCrashReportEnabled: boolean;
  /** Names the application to the crash-report service, on macOS. */
  crashReportAppKey: string;
  /** Shown once, before the first sign-in. */
  privacyPolicyUrl?: string;
  /** Where a first sign-in requests the account's service, in this order. */
  autoDiscoverUrls: readonly string[];
  /** Absent: this edition never updates itself. */
  update?: {
    updateServerUrl?: string;
    updateConfigDownloadUrl?: string;
    /** The Ed25519 key that releases are signed with: its public half, as SPKI in Base64. */
    publicKey: string;
  };
  /** Whether the first sign-in begins with an e-mail address or with a fixed domain. */
  oAuth: {
    navigationMode: 'email' | 'domain';
    navigationDomain?: string;
    /** The email address that the first sign-in offers. */
    sampleEmail?: string;
  };
  features: EditionFeatures;
  /** What the settings tell users about connecting other mail programs. The ports use SSL. */
  mailProgramAccess: {
    servers: Record<'POP' | 'IMAP' | 'SMTP', { host: string; port: number }>;
    setupHelpUrl: string;
    portsHelpUrl: string;
  };
  /** The first one serves a user whose languages are not among them. */
  supportedLangs: readonly LanguageEntry[];
  /** The mail domain, with its `@`, whose users are offered only their own colleagues. */
  affiliatedDomainSuffix: string;
  package: { productNameEn: string; productNameCn: string };
  loginWindowSize?: { width: number; height: number };
}

export interface TelemetryAddresses {
  /** Takes the main process's usage events. */
  eventsUrl?: string;
  /** Takes errors, requests and load times. */
  tracesUrl?: string;
  /** The project of the log service, which takes what a page loaded while a view took long. */
  logServiceUrl?: string;
  /** The script that sends the pages' usage events. It runs only if its digest is right. */
  recorder?: OutsideFile & {
    /** The tracker's identifier at the analytics service. */
    logKey: string;
  };
  /** Surveys in the main window. Their answers are usage events, so they need a recorder. */
  surveys?: {
    /** The store that surveys are read from. */
    configUrl: string;
    /** A page that shares what users did with surveys among the maker's applications. */
    frameUrl?: string;
    /** What renders them. */
    script: OutsideFile;
    style: OutsideFile;
  };
}

/** A script or style sheet of others, over HTTPS. */
export interface OutsideFile {
  url: string;
  /** As the `integrity` of its element. */
  integrity: string;
}

export interface EditionFeatures {
  disableMailAutoForward: boolean;
  disableMailAttachmentPreview: boolean;
  /** How the pages look by day; by night, dark mode lies over it. */
  themeTokens: TokenSet;
  disableOtherMailBoxSetting: boolean;
  disableSendConfidentialMail: boolean;
  disableAboutCopyright: boolean;
  disableMailExport?: boolean;
  disablePrintMail?: boolean;
  addtionalFontFamilies?: readonly string[];
  /** Users can't choose a main time zone of their own. */
  forceMainTimeZone?: SafeTimeZoneInfo;
}
