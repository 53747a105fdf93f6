import { MailExpandMode, SendReceiptMode } from 'corvane-interface';

/** The service's version, limits and switches. Empty until the start-up data arrives. */
export interface SystemEnv {
  serviceVersion?: string;
  pollUrlPath?: string;
  browserSessionKey?: string;
  longConfig?: Readonly<Record<string, number | undefined>>;
  booleanConfig?: Readonly<Record<string, boolean | undefined>>;
  booleanConfigV2?: Readonly<Record<string, boolean | undefined>>;
  stringConfig?: Readonly<Record<string, string | undefined>>;
  /** File extensions that the service can preview. */
  previewExt?: readonly string[];
  /** File extensions that may not be attached. */
  invalidAttachExt?: readonly string[];
}

export interface DomainConfig {
  pageLogoVersion5Path?: string;
  pageLogoPrompt?: string;
  blankImagePath?: string;
  accountPasswordUpdateExternalLink?: string;
}

/** The first-generation settings that the user chooses, with what holds until then. */
export const userSettingDefaults = {
  mailExpandMode: MailExpandMode.First as MailExpandMode,
  mailNotifyEnabled: true,
  /** "1" prefers the names in the user's contacts, "0" the names in the mail. */
  priorDisplayNameRcpType: '1',
  /** New mail requests a read receipt. */
  receiptAfterRead: false,
  replyAddress: '',
  saveToSendFolder: true,
  sendReceiptMode: SendReceiptMode.AskEveryTime as SendReceiptMode,
  sessionItemBubble: false,
  sessionMode: true,
  showCancelledEvents: true,
  showLunarInfo: true,
  showRejectedEvents: true,
  showSummary: true,
  /** Keeps a copy of mail that other mail programs send. */
  smtpSaveToSendFolder: true,
  /** Replies and forwards get "Re:" and "Fwd:" in every language. */
  subjectPrefixEnglish: false,
};

/** The user's profile and first-generation settings. */
export interface UserSetting extends Partial<typeof userSettingDefaults> {
  /** The mailbox's address. */
  email: string;
  loginEmail: string;
  /** Set while somebody else is signed in to this mailbox as a delegate. */
  delegateLoginEmail?: string;
  aliases?: readonly string[];
  domain?: string;
  displayName?: string;
  /** The sender name; the display name is used when it is empty. */
  inscribedName?: string;
  defaultSenderEmail?: string;
  /** The user signed in with an alias, and sends from it. */
  loginEmailAlias?: boolean;
  avatarAddr?: string;
  admin?: boolean;
  /** Authorises uploads to the temporary storage. */
  attachToken?: string;
  language?: string;
  themeV5?: string;

  /** `offset` is in milliseconds. */
  timeZone?: { id: string; offset: number; startDayOfWeek?: number };
  timeZoneId?: string;
  timeZoneIdV2?: string;
  extraTimeZoneId?: string;
  extraTimeZoneIdV2?: string;
  extraTimeZoneDesc?: string;
  extraTimeZoneEnable?: boolean;

  mailSplitModeV5?: string;
  /** Folders whose new mail is not announced. */
  mutedFolderIds?: readonly string[];
  /** Forbids attaching files from the drive. */
  disableDriveAttachment?: boolean;
  editorFont?: { family?: string; size?: string; color?: string };
  splitterNavWidth?: number;
  splitterMailWidth?: number;

  weekStart?: number;
  /** One of `CalendarUserViewTypes`. */
  calendarViewType?: number;

  migrateStatus?: string;
  allowRiskLoginNotify?: boolean;
  /** The organisation allows rules to forward mail. */
  autoForwardEnable?: boolean;
}

type Defaults = typeof userSettingDefaults;

/** With the defaults of what the user hasn't chosen. */
export type CompleteUserSetting = Defaults & Partial<Omit<UserSetting, keyof Defaults>>;

export function completeUserSetting(setting: Partial<UserSetting>): CompleteUserSetting {
  const chosen = Object.entries(setting).filter(([, value]) => (value ?? undefined) !== undefined);
  return { ...userSettingDefaults, ...Object.fromEntries(chosen) };
}

export const UserSettingKey = {
  EnableSessionMode: 'sessionMode',
  SetInscribedName: 'inscribedName',
  Email: 'email',
  AvatarAddr: 'avatarAddr',
  AttatchToken: 'attachToken',
  DefaultSenderEmail: 'defaultSenderEmail',
  LoginEmail: 'loginEmail',
  ShowSummary: 'showSummary',
} as const satisfies Record<string, keyof UserSetting>;

/** Switches that the organisation sets for the user. */
export interface UserImmutableSettings {
  enableCheckMailFromOtherAccounts?: boolean;
}

/** In bytes. */
export interface DiskQuota {
  totalStorage: number;
  usedStorage: number;
}

/** Feature and gray-release switches by key; "true" means on. */
export type SwitchValues = Readonly<Record<string, string | undefined>>;

/** An account's start-up data: fresh from the service, or a cached copy after an offline start. */
export interface GlobalData {
  environment: SystemEnv;
  userProfile: Partial<UserSetting>;
  userSettings?: Readonly<Record<string, unknown>>;
  domainConfig: DomainConfig;
}
