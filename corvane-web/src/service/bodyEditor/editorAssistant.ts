import type { ReactNode } from 'react';

/** What the editor shows of the assistant. Without it the toolbar has no assistant item. */
export interface EditorAssistant {
  mode: 'ai-toolbar' | 'ai-button';
  /** Keeps the item's place in the toolbar, so that the others don't move when it comes. */
  isLoading?: boolean;
  /** The whole tools item in "ai-toolbar" mode; the button's content in "ai-button" mode. */
  content: ReactNode;
  /** A row of tools below the toolbar. */
  toolbar?: ReactNode;
  /** Stands behind the placeholder while the body is empty. */
  placeholder?: ReactNode;
  /** What the button does. */
  openAssistant(): void;
  hasInsertedAiGeneratedContent(): boolean;
}
