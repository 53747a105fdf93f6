import type { ReactNode, Ref } from 'react';
import type { Composer } from '../tabs/composeTabConfig.ts';

export interface ComposeAttachmentEntryHandle {
  openAddOriginMailAttachmentsPopover(content: ReactNode): void;
  closeAddOriginMailAttachmentsPopover(): void;
  openCompactModePopover(content: ReactNode): void;
  closeCompactModePopover(): void;
}

export interface AttachmentMenuEntry {
  key: string;
  label: ReactNode;
  disabled?: boolean;
  onClick: () => void;
}

export interface ComposeAttachmentEntryProps {
  ref?: Ref<ComposeAttachmentEntryHandle>;
  composer: Composer;
  /** Shows only an icon. */
  compact?: boolean;
  disabled?: boolean;
  /** The page's own section of the menu. */
  extraEntries: readonly AttachmentMenuEntry[];
  /** Present while the replied mail's attachments can be added. Not shown in compact mode. */
  onAddOriginMailAttachments?: () => void;
}

/** The "Attach" button and its menu, a 32 px text button in the page's action bar. */
export function ComposeAttachmentEntry(_props: ComposeAttachmentEntryProps): ReactNode {
  return null;
}
