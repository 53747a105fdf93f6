import type { ExternalAttachment } from 'corvane-core-sdk';
import type { EitherResult } from 'corvane-err-utils';
import type { SafeTimeZoneInfo, WatermarkConfig } from 'corvane-utils';
import type { ReactNode } from 'react';
import type { EditorClipboardBridge } from '#common/bridge/editorClipboard.ts';
import type { CommandResult } from '../interaction/commandResult.ts';
import type { PageDensity } from '../rendererPreference/createRendererPreference.ts';
import type { ProxyAccessSettingsConfig, SharedContactsConfig } from './configParsers.ts';
import type { LocalDataServices } from './localDataServices.ts';
import type { PstMailboxes } from './pstMailboxes.ts';

export type ModuleLayoutMode = 'v1' | 'v2-pallwick' | 'v2-vertical-tabs';

export type TranslatorLanguage = { language: string; name: string };

export interface Translator {
  supportedLanguages: () => Promise<EitherResult<readonly TranslatorLanguage[]>>;
  detectLanguage: (request: { text: string }) => Promise<EitherResult<string | undefined>>;
  /** Translates a whole body at once. */
  translate: (request: {
    body: string;
    isHtml: boolean;
    sourceLanguage: string;
    targetLanguage: string;
  }) => Promise<EitherResult<string>>;
}

/** A choice between two generations of a view that the user can change in the settings. */
export type UserToggle = { enable: boolean; toggle: (enable: boolean) => EitherResult<undefined> };

/** `type` is "none" when there is no watermark. */
export type MailBodyWatermark = { type: string; text?: string | string[]; imageUrl?: string };

export type GuidanceFeature = { title: string; desc: string; videoUrl: string };

interface ShellFeatures {
  moduleLayoutMode: ModuleLayoutMode;
  /** The product's name in the current language. */
  brandName?: string;
  /** Replaces the content of the tab bar. */
  tabNavsRender?: (parts: { tabsView: ReactNode }) => ReactNode;
  officialLogoURL?: string;
  headerCustomLinks: readonly { content?: ReactNode; link?: string }[];
  vipCustomerServiceBaseUrl?: string;
  enableUserQuarantineEntrance?: boolean;
  disableFeedback?: boolean;
  feedbackMailSubject?: string;
  enableWebMailNewFeatureIntroduction?: boolean;
  getGuidanceFeatures?: () => readonly GuidanceFeature[];
  disableDrive?: boolean;
  disableCalendarEntrance?: boolean;
  enableUnlimitedStorage?: boolean;
  /** Desktop notifications are on when this is above 0. */
  desktopNotificationDurationSecond?: number;
  disableNewMailNotification?: boolean;
  /** While present, the user setting `mailNotifyEnabled` can silence new-mail notifications. */
  mailArriveNotificationSetting?: unknown;
  /** Counts only with `showCalendarNotificationInSetting`. */
  disableCalendarNotification?: boolean;
  showCalendarNotificationInSetting?: boolean;
  pstMailboxes?: PstMailboxes;
  reportUserBehavior?: (behavior: { activity: string; properties?: object }) => unknown;
  halfScreenPreviewAttachmentInModal?: boolean;
  watermarkConfig?: WatermarkConfig;
}

interface MailFeatures {
  enableMailListRowLayout?: boolean;
  enableMailListPagination?: boolean;
  /** Offers sorting, which groups the list by the sort field. */
  enableGroupedMailList?: boolean;
  /** Groups a folder's mails by date. These groups come from the service, not from the cache. */
  mailListDefaultSortByDateDesc?: boolean;
  sessionListDefaultSortByDateDesc?: boolean;
  mailListActionBarV2?: boolean;
  enableV2MailAvatarComponent?: boolean;
  aiMailItemTooltipEnabled?: boolean;
  /** The host's rule for which lists may show conversations. */
  featureEnableSessionModeForQuery?: (query: object) => boolean;
  mailPageDensity?: PageDensity;
  needRequestDisplayNameFromContacts?: boolean;
  showMailTracking?: boolean;
  enableLoadSessionOpenApi?: boolean;
  /** Returns true when the host has handled the link. */
  interceptMailBodyHyperLinkClick?: (link: { url: string; unSafe: boolean }) => boolean;
  getMailBodyWatermark?: () => Promise<MailBodyWatermark>;
  disableMailAttachmentDownload?: boolean;
  disableMailAttachmentsSecurity?: boolean;
  enableAiReplyWithSuggestions?: boolean;
  replyOptionsUseOptionsBaseOnMailContentExperimental?: boolean;
  enableEventReminderEdit?: boolean;
  translator?: Translator;
  /** Translates through the event stream instead of `translator.translate`. */
  enableAiMailTranslation?: boolean;
  e2eeMail?: { allowDownload: boolean; allowForward: boolean; allowForwardAsAttachment: boolean };
  disableDownloadMail?: boolean;
  disableViewMailSource?: boolean;
  /** "all" makes replies to imported mail use the quick reply. */
  enableReplyInPopupWindow?: string;
  confirmBeforeAi?: () => Promise<{ isConfirmed: boolean }>;
  /** Offers to create and edit tags that the assistant applies by a rule. */
  enableSmartTags?: boolean;
  enableImportantMailInfo?: boolean;
  enableMailRuleV2?: boolean;
}

/** An online document that the user has picked. It carries what the selector was asked for. */
export interface PallDocSelection {
  name: string;
  iconUrl: string;
  accessLink?: EitherResult<string>;
  downloadInfo?: EitherResult<{ fileName: string; downloadUrl: string }>;
}

interface ComposeFeatures {
  pallDocSelector?: (request: {
    includeAccessLink: boolean;
    includeDownloadInfo: boolean;
  }) => Promise<{ isCancel: true } | { isCancel: false; result: PallDocSelection[] }>;
  /** Lets the editor copy images to the system clipboard. */
  editorClipboard?: EditorClipboardBridge;
  editorV2?: UserToggle;
  editorSelectionResolved?: boolean;
  allowComposeEditorBeforeConfigResolved?: boolean;
  /** Fonts that the organisation adds to the editor's list. */
  extraFontFamilies?: readonly string[];
  aiReplyOptionsUseDropdownAndPlaceUnderMailBody?: boolean;
  enableSendConfidentialMailWithPassword?: boolean;
  enableMailTemplate?: boolean;
  enablePublicTemplateEntrance?: boolean;
  replaceEditorImageSrcAfterPaste?: (
    src: string,
  ) => (() => Promise<EitherResult<string>>) | undefined;
}

/** Which compose options are ticked, by extension id and option key. */
export type ExtensionComposeOptionValues = Readonly<Record<string, Record<string, boolean>>>;

/** How one extension shows and opens the files of its application. */
export interface ExternalAttachmentApi {
  appId: string;
  getAddEntranceInfo?: () => { label: ReactNode; icon?: ReactNode };
  /** Lets the user pick files in the application. */
  select?: () => Promise<readonly ExternalAttachment[]>;
  render: {
    getListLabel: () => ReactNode;
    getTag?: (attachment: ExternalAttachment) => ReactNode;
    onAccess: (
      attachment: ExternalAttachment,
    ) => Partial<Record<'onDownload' | 'onPreview', () => unknown>>;
  };
}

export type AddAttachmentEntry = { type: 'normalAttachment' | 'bigAttachment'; label: string };

/** What extensions contribute. */
interface ExtensionFeatures {
  externalAttachmentApi?: readonly ExternalAttachmentApi[];
  getOnBeforeSendMailFn?: () => (mail: {
    composeOptions: ExtensionComposeOptionValues;
  }) => Promise<{ canSend: boolean; extendHeaders?: Readonly<Record<string, string>> }>;
  renderAddAttachmentEntry?: (
    entries: readonly AddAttachmentEntry[],
  ) => readonly AddAttachmentEntry[];
  /** Resolves to the new HTML body, or to undefined when no extension changes it. */
  transformMailBody?: (mail: {
    mailId: string;
    body: string;
  }) => Promise<EitherResult<string | undefined>>;
  extensionComposeOptions?: readonly {
    extensionId: string;
    options: readonly { type: string; key: string; label: string }[];
  }[];
}

interface SettingsFeatures {
  localData?: LocalDataServices;
  mailBodyRendererV2?: UserToggle;
  riskLoginNotificationEnable?: boolean;
  disableRiskLoginNotification?: boolean;
  disableClientPassword?: boolean;
  /** Client passwords can expire and be edited. */
  enableClientPasswordV2?: boolean;
  disableMfaSwitchAPI?: boolean;
  logoutAfterChangePassword?: boolean;
  enableLogoutWhenUntrustDevice?: boolean;
  enableMcpTokenExpiration?: boolean;
  /** "v2" or "v3"; anything else selects the first operation-log page. */
  settingsUserReportVersion?: string;
  enableMigrateWeChatQrCodeLoginApi?: boolean;
  enableMigrationV1?: boolean;
  enableV2MigrateAPI?: boolean;
  enableAIMailSummaryFromOrg?: boolean;
  enableSensitiveOperationAPI?: boolean;
  enableTimeZoneV2?: boolean;
  forceMainTimeZone?: SafeTimeZoneInfo;
  enableTimeZoneChangeReminderSetting?: boolean;
  proxyAccessSettings?: ProxyAccessSettingsConfig;
}

interface PeopleAndCalendarFeatures {
  enableAddContactsFromOrg?: boolean;
  enableContactCustomFields?: boolean;
  /** Departments load level by level from the gateway, instead of all at once. */
  enableV2DepartmentAPI?: boolean;
  /** Unlike the other switches, this one is on when absent. */
  sharedContactsAvailableFromOrg?: boolean;
  sharedContactsConfig?: SharedContactsConfig;
  enableShare?: boolean;
  enableGetMeetingRoomByKeyword?: boolean;
  enableGetSuggestionMeetingRoom?: boolean;
}

/** What the host allows and supplies. An absent switch is off; an absent operation is not offered. */
export interface FeatureSet
  extends ShellFeatures,
    MailFeatures,
    ComposeFeatures,
    ExtensionFeatures,
    SettingsFeatures,
    PeopleAndCalendarFeatures {}
