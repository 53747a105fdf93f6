/*
 * Completes the stored user settings for the display page and names the second set of settings it
 * reads. The type that joins both is the one the page's fields and its save function work with.
 */
import type { CompleteUserSetting } from 'corvane-core-sdk';
import { createSettingsV2Hook } from '#web/hooks/index.ts';
import { MailSplitMode } from '#web/modules/mail/index.ts';

/** Fills in what the page shows while the user hasn't chosen. */
export function completeDisplay(setting: CompleteUserSetting) {
  // Any split mode other than None, an unset one included, becomes Beside. The week start falls
  // back only on null or undefined, so a stored 0 wins over the time zone's start day.
  const { mailSplitModeV5, editorFont, weekStart, timeZone } = setting;
  const { family = '', size = '', color = '' } = editorFont ?? {};
  return {
    ...setting,
    mailSplitModeV5:
      mailSplitModeV5 === MailSplitMode.None ? MailSplitMode.None : MailSplitMode.Beside,
    editorFont: { family, size, color },
    weekStart: weekStart ?? timeZone?.startDayOfWeek ?? 0,
  };
}

export const useV2Display = createSettingsV2Hook([
  'pageDensity',
  'hideAvatarInMailList',
  'mailListPageSizeV2',
  'attachmentPosition',
  'attachmentPreviewOpenMode',
]);

export type DisplayData = ReturnType<typeof completeDisplay> &
  ReturnType<typeof useV2Display>['settings'];
