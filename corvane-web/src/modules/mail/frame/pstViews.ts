/*
 * Declares the props of a list view and a detail view for imported mailboxes, with components of
 * those types that accept the props and render null, so mounting either adds nothing to the page.
 */
import type { ComponentType } from 'react';
import type { PageDensity } from '#web/hooks/index.ts';
import type { MailListContainerProps } from '../list/MailListContainer.tsx';

export interface PstListProps extends Omit<MailListContainerProps, 'title'> {
  /** What `pstMailboxes.imported.getPstMailSDK` returned. */
  pstMailSDK: unknown;
  emptyHint: string;
  config: { mailPageDensity?: PageDensity; hideAvatar: boolean };
}

export interface PstDetailProps {
  pstMailSDK: unknown;
  accountId: string;
  mailId: string;
}

// Unreachable as long as no host provides `pstMailboxes`.
export const PSTMailListContainer: ComponentType<PstListProps> = () => null;
export const PSTMailDetail: ComponentType<PstDetailProps> = () => null;
