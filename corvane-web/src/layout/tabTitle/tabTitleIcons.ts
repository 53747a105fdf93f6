/*
 * Maps each kind of tab to its icon component, in one map for v1 and two for the other modes. The
 * title hook picks a map by layout mode and focus, then looks up the tab's type in it.
 */
import {
  ApprovalLFilledIcon,
  AttachmentIcon,
  AttachmentLightFilledIcon,
  AuditIcon,
  CalendarIcon,
  CloudLFilledIcon,
  ContactsLFilledIcon,
  ContactsLOutlinedIcon,
  DriveIcon,
  EditFilledIcon,
  EditLOutlinedIcon,
  EmailGroupLFilledIcon,
  EmailGroupLOutlinedIcon,
  EventFilledIcon,
  InboxLOutlinedIcon,
  MailFilledIcon,
  MailLOutlinedIcon,
  ReadEmailFilledIcon,
  ReadEmailLOutlinedIcon,
  SearchFileLFilledIcon,
  SearchOutlinedIcon,
  SettingIcon,
  SettingLFilledIcon,
} from 'corvane-component';
import type { ComponentType } from 'react';

export type TabIconType =
  | 'attachment-preview'
  | 'calendar'
  | 'compose'
  | 'drive'
  | 'group'
  | 'mail'
  | 'mail-audit'
  | 'mail-detail'
  | 'people'
  | 'search'
  | 'settings';

/**
 * The full `Record` makes a new tab type a compile error until both v2 maps have an icon for it.
 */
type IconMap = Readonly<Record<TabIconType, ComponentType<{ size: number }>>>;

export const v2TabTitleIconsNotFocuedMap: IconMap = {
  'attachment-preview': AttachmentIcon,
  calendar: CalendarIcon,
  compose: EditLOutlinedIcon,
  drive: DriveIcon,
  group: EmailGroupLOutlinedIcon,
  mail: MailLOutlinedIcon,
  'mail-audit': AuditIcon,
  'mail-detail': ReadEmailLOutlinedIcon,
  people: ContactsLOutlinedIcon,
  search: SearchOutlinedIcon,
  settings: SettingIcon,
};

/**
 * Used only for the focused tab in the vertical tabs mode.
 */
export const v2TabTitleIconsFocuedMap: IconMap = {
  'attachment-preview': AttachmentLightFilledIcon,
  calendar: EventFilledIcon,
  compose: EditFilledIcon,
  drive: CloudLFilledIcon,
  group: EmailGroupLFilledIcon,
  mail: MailFilledIcon,
  'mail-audit': ApprovalLFilledIcon,
  'mail-detail': ReadEmailFilledIcon,
  people: ContactsLFilledIcon,
  search: SearchFileLFilledIcon,
  settings: SettingLFilledIcon,
};

/**
 * Takes over the unfocused icons, including later additions. `mail` must stay after the spread, or
 * the spread would replace it.
 */
export const v1TabTitleIconsMap: IconMap = {
  ...v2TabTitleIconsNotFocuedMap,
  mail: InboxLOutlinedIcon,
};
