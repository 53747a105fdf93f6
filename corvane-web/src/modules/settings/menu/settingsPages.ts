/*
 * Maps each settings page id to a function that imports the page's module and returns its
 * component. `PageLoader` calls the function when a menu id is opened and remembers the component
 * for later mounts. The `Record` type makes the compiler demand a loader for each `SettingsPageId`
 * and refuse other keys, so a new page needs an entry here. The paths are literals inside
 * `import()`, which lets a bundler split the pages into chunks. The named export is picked after
 * the await, because callers expect the component and not the module.
 */
import type { ComponentType } from 'react';
import type { SettingsPageId } from '#web/hooks/index.ts';

/** Each page, as a lazy chunk. */
export const settingsPages: Record<SettingsPageId, () => Promise<ComponentType>> = {
  'account-configration-setting': async () =>
    (await import('../accounts/AccountSettings.tsx')).AccountsPage,
  'account-security': async () =>
    (await import('../security/account/AccountSecurity.tsx')).AccountSecurity,
  // When the menu opens 'log', `PageLoader` looks up this key, awaits the import and stores `Log`
  // under 'log'. A later mount renders the stored component at once; its effect calls this again,
  // but the module is not evaluated a second time.
  log: async () => (await import('../security/log/Log.tsx')).Log,
  'device-management': async () =>
    (await import('../security/devices/DeviceManagement.tsx')).DeviceManagement,
  smime: async () => (await import('../security/smime/SMIMESettingPage.tsx')).SMIMESettingPage,
  'mcp-tokens': async () => (await import('../security/mcp/McpSetting.tsx')).McpSetting,
  'offline-cache': async () =>
    (await import('../localData/OfflineCacheSettingsPage.tsx')).OfflineCacheSettingsPage,
  'data-directory': async () =>
    (await import('../localData/DataDirectorySettingPage.tsx')).DataDirectorySettingPage,
  'pst-import': async () => (await import('../pstImport/ImportPSTSetting.tsx')).ImportPSTSetting,
  'mail-export': async () => (await import('../mailExport/ExportImportSetting.tsx')).MailExportPage,
  'send-receive': async () =>
    (await import('../sendAndReceive/SendAndReceiveSetting.tsx')).SendAndReceiveSetting,
  'display-setting': async () => (await import('../display/DisplaySetting.tsx')).DisplaySetting,
  translation: async () =>
    (await import('../translation/TranslationSetting.tsx')).TranslationSetting,
  'mail-filter-rule-list': async () => (await import('../rules/MailRuleList.tsx')).MailRuleList,
  // This page and the next come from one module. Whichever is opened second gets the module that
  // is already loaded, so module-level state is shared between them.
  blacklist: async () => (await import('../senderLists/BlackWhiteList.tsx')).BlackList,
  whitelist: async () => (await import('../senderLists/BlackWhiteList.tsx')).WhiteList,
  signature: async () => (await import('../signatures/SignatureSetting.tsx')).SignatureSetting,
  proofreading: async () =>
    (await import('../proofreading/ProofreadingSetting.tsx')).ProofreadingSetting,
  'time-zone': async () => (await import('../general/TimeZoneSetting.tsx')).TimeZoneSetting,
  notifications: async () =>
    (await import('../general/NotificationSetting.tsx')).NotificationSetting,
  shortcut: async () => (await import('../general/ShortcutSetting.tsx')).ShortcutSetting,
  'ai-summary': async () => (await import('../labs/AiSummarySetting.tsx')).AiSummarySetting,
  'internet-calendar': async () =>
    (await import('../labs/InternetCalendarSettings.tsx')).InternetCalendarSettings,
  'mail-table-tools': async () => (await import('../labs/switchPages.tsx')).MailTableToolsSetting,
  'editor-v2': async () => (await import('../labs/switchPages.tsx')).EditorV2Setting,
  'mail-body-renderer-v2': async () =>
    (await import('../labs/switchPages.tsx')).MailBodyRendererV2Setting,
  'account-info': async () =>
    (await import('../profile/UserProfileSetting.tsx')).UserProfileSetting,
  'shared-mailbox': async () =>
    (await import('../sharedMailboxes/SharedMailbox.tsx')).SharedMailbox,
  'pop-imap': async () => (await import('../pop/PopImapSetting.tsx')).PopImapSetting,
  'anti-spam': async () => (await import('../spam/AntiSpamSetting.tsx')).AntiSpamSetting,
  'auto-reply': async () => (await import('../autoReply/AutoReplySetting.tsx')).AutoReplySetting,
  otherPop: async () => (await import('../pop/OtherPop.tsx')).OtherPop,
  'mail-migration': async () => (await import('../migration/MailMigration.tsx')).MailMigration,
  'integrated-apps': async () =>
    (await import('../integratedApps/IntegratedAppsSetting.tsx')).IntegratedAppsSetting,
  'proxy-access': async () =>
    (await import('../delegation/ProxyAccessSetting.tsx')).ProxyAccessSetting,
  // The loaders test no conditions. Whether an account sees this page is decided in
  // `useShownMenus`, so hiding a page means changing the condition there, not removing its loader.
  autoForward: async () =>
    (await import('../autoForward/AutoForwardAccounts.tsx')).AutoForwardAccounts,
};
