/**
 * The second-generation user settings, with their defaults. A feature that needs another one adds it here:
 * who reads it gets the default while the user hasn't chosen.
 */
export const settingsV2Defaults = {
  attachmentPosition: 'TOP' as string,
  attachmentPreviewOpenMode: 'MODAL' as 'NEW_TAB' | 'MODAL',
  disableCalendarNotification: false,
  disableTimeZoneChangeReminder: false,
  /** JSON with one entry per locale. */
  editorProofreadingSettings: undefined as string | undefined,
  enableAIMailSummary: true,
  /** The service switches it on with the first tag that needs it. */
  enableAIMailTag: false,
  enableCheckMailFromOtherAccounts: undefined as boolean | undefined,
  hideAvatarInMailList: false,
  /** 0 means continuous scrolling. */
  mailListPageSizeV2: 0,
  pageDensity: 'COMFORTABLE' as 'COMPACT' | 'COMFORTABLE',
  /** Whether a reply to all puts the mail's To recipients into To or into Cc. */
  replyAllMode: 'TO2TO' as 'TO2TO' | 'TO2CC',
  /** Without it, the user's own language. */
  translatorDefaultTargetLang: undefined as string | undefined,
  /** Stops the offer to translate mail in another language. */
  translatorHintDisabled: false,
  /** How long the service holds a sent mail, during which it can be recalled. */
  sendDelaySeconds: 0,
};

export type SettingsV2 = typeof settingsV2Defaults;

/** What these can be. Another client may have stored something else, which counts as not chosen. */
export const settingsV2Choices = {
  attachmentPreviewOpenMode: ['MODAL', 'NEW_TAB'],
  pageDensity: ['COMFORTABLE', 'COMPACT'],
  replyAllMode: ['TO2TO', 'TO2CC'],
} satisfies { [Key in keyof SettingsV2]?: SettingsV2[Key][] };
