export {
  MailboxesCombobox,
  type MailboxesComboboxHandle,
  type MailboxesComboboxProps,
} from './MailboxesCombobox.tsx';
export type { CollapseConfig } from './useCollapsedMailboxes.ts';
export type { MailboxesChangeReason } from './useComboboxState.ts';
