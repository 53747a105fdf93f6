/*
 * Builds the settings menu as an ordered array of groups, each with a title key, an icon and its
 * pages. The order written here is the order on screen, since filtering and rendering keep it.
 * Page ids tie the menu to the rest: `settingsPages` finds the loader by the same id, and
 * `useShownMenus` the condition. Two titles come from the caller, so their groups are built on
 * each call, while the other groups are constants shared by all calls and must not be mutated.
 */
import {
  AIWritingLOutlinedIcon,
  AppsIcon,
  FolderLOutlinedIcon,
  MailLOutlinedIcon,
  MeLOutlinedIcon,
  SettingIcon,
} from 'corvane-component';
import type { ParseKeys } from 'i18next';
import type { ComponentType } from 'react';
import type { SettingsPageId } from '#web/hooks/index.ts';

/**
 * The id is a plain string because groups use this type too, and a group id such as 'mail' is not
 * a page id.
 */
export type MenuEntry = { id: string; nameI18Key: ParseKeys };

export interface MenuGroup extends MenuEntry {
  icon: ComponentType<{ size?: number }>;
  /** A group that is one page by itself has that page's menu id here. */
  children: readonly MenuEntry[] | string;
}

/**
 * The parameter type rejects ids that have no settings page, a check that is lost once the id is a
 * string. `{ log: key }` becomes `[{ id: 'log', nameI18Key: key }]`. Entries keep the order they
 * are written in, as long as no id looks like an integer; JavaScript would move such a key to the
 * front.
 */
const entries = (titleKeys: Partial<Record<SettingsPageId, ParseKeys>>): MenuEntry[] =>
  Object.entries(titleKeys).map(([id, nameI18Key]) => ({ id, nameI18Key }));

const getAccountAndSecurityMenuInfo = (proxyAccessTitleKey: ParseKeys): MenuGroup => ({
  id: 'account-and-security',
  nameI18Key: 'setting.menu.accountAndSecurity',
  icon: MeLOutlinedIcon,
  children: entries({
    'account-configration-setting': 'mail.account.title',
    'account-info': 'setting.accountAndSecurity.accountInfo',
    'shared-mailbox': 'setting.accountAndSecurity.sharedMailbox.title',
    'account-security': 'setting.accountAndSecurity.securityInfo',
    log: 'setting.accountAndSecurity.logQuery',
    'device-management': 'setting.accountAndSecurity.deviceManagement',
    smime: 'setting.mailSettings.smime',
    'proxy-access': proxyAccessTitleKey,
  }),
});

/**
 * Each of these pages has a condition in `useShownMenus`. When none of them holds, `filterMenus`
 * drops the whole group.
 */
const localDataMenuInfo: MenuGroup = {
  id: 'local-data',
  nameI18Key: 'setting.menu.localData',
  icon: FolderLOutlinedIcon,
  children: entries({
    'offline-cache': 'setting.offlineCache.title',
    'data-directory': 'setting.local.data',
    'pst-import': 'setting.menu.localData.pstImport',
    'mail-export': 'setting.menu.localData.mailExport',
  }),
};

const getMailSettingMenuInfo = (popSettingTitleKey: ParseKeys): MenuGroup => ({
  id: 'mail',
  nameI18Key: 'setting.menu.mailSettings',
  icon: MailLOutlinedIcon,
  children: entries({
    'pop-imap': popSettingTitleKey,
    'send-receive': 'setting.mailSetting.sendAndReceive',
    'anti-spam': 'settings.copy.mail.mail042001',
    'display-setting': 'setting.mailSettings.displaySetting',
    'mail-filter-rule-list': 'setting.mailSetting.mailFilterRule',
    translation: 'setting.mailSetting.translation',
    'auto-reply': 'settings.copy.mail.mail046001',
    blacklist: 'setting.menu.mailSettings.blacklist',
    whitelist: 'setting.menu.mailSettings.whitelist',
    autoForward: 'setting.menu.mailSettings.autoForwarding',
    otherPop: 'setting.menu.mailSettings.otherPop',
    'mail-migration': 'settings.migration.title',
    signature: 'settings.copy.mail.mail051001',
    proofreading: 'editor.rooster.proofreading.title',
  }),
});

const generalSettingMenuInfo: MenuGroup = {
  id: 'general',
  nameI18Key: 'setting.menu.general',
  icon: SettingIcon,
  children: entries({
    'time-zone': 'settings.time.zone.title',
    notifications: 'setting.generalSetting.notifications',
    shortcut: 'setting.shortcut.title',
    'integrated-apps': 'setting.integratedApps.title',
  }),
};

/**
 * Both pages are conditional, so this group can disappear as well.
 */
const aiMenuInfo: MenuGroup = {
  id: 'ai',
  nameI18Key: 'setting.menu.ai',
  icon: AIWritingLOutlinedIcon,
  children: entries({
    'ai-summary': 'setting.menu.ai.aiSummary',
    'mcp-tokens': 'setting.menu.ai.mcpTokens',
  }),
};

/**
 * The table tools have no condition in `useShownMenus`, so this group stays even when its other
 * three pages are hidden.
 */
const laboratoryMenuInfo: MenuGroup = {
  id: 'laboratory',
  nameI18Key: 'setting.menu.laboratory',
  icon: AppsIcon,
  children: entries({
    'internet-calendar': 'setting.menu.laboratory.internetCalendar',
    'mail-table-tools': 'mail.tableSelection.tools',
    'editor-v2': 'setting.editorV2.title',
    'mail-body-renderer-v2': 'setting.mailBodyRendererV2.title',
  }),
};

/** The whole menu, before the entries that an account lacks are filtered out. */
export function createSettingMenus({
  popSettingTitleKey,
  proxyAccessTitleKey = 'setting.accountAndSecurity.proxyAccess.title',
}: {
  popSettingTitleKey: ParseKeys;
  /**
   * May be left out, as `useShownMenus` does; the default title then applies.
   */
  proxyAccessTitleKey?: ParseKeys;
}): MenuGroup[] {
  return [
    getAccountAndSecurityMenuInfo(proxyAccessTitleKey),
    localDataMenuInfo,
    getMailSettingMenuInfo(popSettingTitleKey),
    generalSettingMenuInfo,
    aiMenuInfo,
    laboratoryMenuInfo,
  ];
}
