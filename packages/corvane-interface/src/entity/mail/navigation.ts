import type { ValueOf } from '../../utils/valueOf.ts';

/** What an entry of the mail sidebar leads to. */
export const MailNavType = {
  Folder: 'folder',
  Tag: 'tag',
  Flag: 'flag',
  SysSearch: 'sysSearch',
} as const;
export type MailNavType = ValueOf<typeof MailNavType>;

/** What a navigation shortcut leads to. */
export const ShortcutItemType = { folder: 'folder', tag: 'tag', unread: 'unread' } as const;
export type ShortcutItemType = ValueOf<typeof ShortcutItemType>;
