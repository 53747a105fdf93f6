/** The second-generation user settings. A feature that needs a new key adds it here. */
export interface SettingsV2 {
  attachmentPosition?: string;
  attachmentPreviewOpenMode?: 'NEW_TAB' | 'MODAL';
  disableCalendarNotification?: boolean;
  disableTimeZoneChangeReminder?: boolean;
  /** JSON with one entry per locale. */
  editorProofreadingSettings?: string;
  enableAIMailSummary?: boolean;
  enableAIMailTag?: boolean;
  enableCheckMailFromOtherAccounts?: boolean;
  hideAvatarInMailList?: boolean;
  /** 0 means continuous scrolling. */
  mailListPageSizeV2?: number;
  pageDensity?: 'COMPACT' | 'COMFORTABLE';
  /** Whether a reply to all puts the mail's To recipients into To or into Cc. */
  replyAllMode?: 'TO2TO' | 'TO2CC';
  translatorDefaultTargetLang?: string;
  /** Stops the offer to translate mail in another language. */
  translatorHintDisabled?: boolean;
  /** How long the service holds a sent mail, during which it can be recalled. */
  sendDelaySeconds?: number;
}
