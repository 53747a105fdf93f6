import type { ComposeAttachment } from 'corvane-core-sdk';
import type { ReactNode } from 'react';
import type { Composer } from '../tabs/composeTabConfig.ts';

export interface ComposeAttachmentsProps {
  composer: Composer;
  attachments: readonly ComposeAttachment[];
  compact?: boolean;
  disabled?: boolean;
}

/** The attachments with their actions. The page gives them padding and a scrolling area. */
export function ComposeAttachments(_props: ComposeAttachmentsProps): ReactNode {
  return null;
}
