import type { MailNavType } from 'corvane-interface';
import type { ReactNode, Ref } from 'react';
import type { MailNavData } from '../routes/index.ts';

export interface MailSidebarProps {
  ref?: Ref<{ closeAutoComplete: () => void }>;
  selectedNavType: MailNavType;
  selectedNavId: string;
  /** Absent for the default account; for an imported mailbox, its id. */
  selectedAccountId?: string;
  selectedMailboxType?: MailNavData['mailboxType'];
  /** Without an `accountId`, the target belongs to the default account. */
  onNavItemClick: (target: MailNavData) => void;
  /** Belongs beside the compose button. */
  collapseButton?: ReactNode;
}

/** The mail tab's expanded navigation column. It renders in the default account's contexts. */
export function MailSidebar({ collapseButton }: MailSidebarProps) {
  return collapseButton;
}
