import type { ComponentType } from 'react';

export interface DetailHeaderAction {
  title: string;
  Icon: ComponentType<{ size?: number }>;
  action: () => void;
}

export interface DetailPaneProps {
  /** Search hits to mark. Keep the array stable between renders. */
  highlightKeywords?: readonly string[];
  extraHeaderActions?: readonly DetailHeaderAction[];
  /** The folder from whose list it was opened. */
  listedFolderId?: string;
  /** In a tab of its own, where lines would otherwise grow too long to read. */
  standalone?: boolean;
}
