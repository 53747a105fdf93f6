import type { SettingsV2, UserSetting } from 'corvane-core-sdk';
import { MailExpandMode } from 'corvane-interface';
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

export function readV2Display(settings: SettingsV2) {
  const opensTab = settings.attachmentPreviewOpenMode === 'NEW_TAB';
  return {
    pageDensity: settings.pageDensity ?? 'COMFORTABLE',
    hideAvatarInMailList: settings.hideAvatarInMailList ?? false,
    mailListPageSizeV2: settings.mailListPageSizeV2 ?? 0,
    attachmentPosition: settings.attachmentPosition ?? 'TOP',
    attachmentPreviewOpenMode: opensTab ? ('NEW_TAB' as const) : ('MODAL' as const),
  };
}

export type DisplayData = ReturnType<typeof readProfileDisplay> & ReturnType<typeof readV2Display>;

export function toUserSetting({ mailSplitModeV5: isSplit, ...others }: Partial<DisplayData>) {
  if (isSplit === undefined) return others;
  return { ...others, mailSplitModeV5: isSplit ? MailSplitMode.Beside : MailSplitMode.None };
}
