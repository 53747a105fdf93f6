import { completeUserSetting, type UserSetting } from 'corvane-core-sdk';
import { createSettingsV2Hook } from '#web/hooks/index.ts';
import { MailSplitMode } from '#web/modules/mail/index.ts';

export function readProfileDisplay(stored: Partial<UserSetting>) {
  const setting = completeUserSetting(stored);
  const { family = '', size = '', color = '' } = setting.editorFont ?? {};
  return {
    priorDisplayNameRcpType: setting.priorDisplayNameRcpType,
    mailSplitModeV5:
      setting.mailSplitModeV5 === MailSplitMode.None ? MailSplitMode.None : MailSplitMode.Beside,
    showSummary: setting.showSummary,
    sessionMode: setting.sessionMode,
    sessionItemBubble: setting.sessionItemBubble,
    mailExpandMode: setting.mailExpandMode,
    editorFont: { family, size, color },
    // Until the user chooses, the week starts as the time zone's record says.
    weekStart: setting.weekStart ?? setting.timeZone?.startDayOfWeek ?? 0,
    showCancelledEvents: setting.showCancelledEvents,
    showRejectedEvents: setting.showRejectedEvents,
    showLunarInfo: setting.showLunarInfo,
  };
}

export const useV2Display = createSettingsV2Hook([
  'pageDensity',
  'hideAvatarInMailList',
  'mailListPageSizeV2',
  'attachmentPosition',
  'attachmentPreviewOpenMode',
]);

export type DisplayData = ReturnType<typeof readProfileDisplay> &
  ReturnType<typeof useV2Display>['settings'];
