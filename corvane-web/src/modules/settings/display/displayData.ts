import type { UserSetting } from 'corvane-core-sdk';
import { MailExpandMode } from 'corvane-interface';
import { createSettingsV2Hook } from '#web/hooks/index.ts';
import { MailSplitMode } from '#web/modules/mail/index.ts';

export function readProfileDisplay(setting: Partial<UserSetting>) {
  const { family = '', size = '', color = '' } = setting.editorFont ?? {};
  return {
    priorDisplayNameRcpType: setting.priorDisplayNameRcpType ?? '1',
    mailSplitModeV5: setting.mailSplitModeV5 !== MailSplitMode.None,
    showSummary: setting.showSummary ?? true,
    sessionMode: setting.sessionMode ?? true,
    sessionItemBubble: setting.sessionItemBubble ?? false,
    mailExpandMode: setting.mailExpandMode ?? MailExpandMode.First,
    editorFont: { family, size, color },
    // Until the user chooses, the week starts as the time zone's record says.
    weekStart: setting.weekStart ?? setting.timeZone?.startDayOfWeek ?? 0,
    showCancelledEvents: setting.showCancelledEvents ?? true,
    showRejectedEvents: setting.showRejectedEvents ?? true,
    showLunarInfo: setting.showLunarInfo ?? true,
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

export function toUserSetting({ mailSplitModeV5: isSplit, ...others }: Partial<DisplayData>) {
  if (isSplit === undefined) return others;
  return { ...others, mailSplitModeV5: isSplit ? MailSplitMode.Beside : MailSplitMode.None };
}
