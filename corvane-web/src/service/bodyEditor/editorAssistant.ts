import type { ReactNode } from 'react';
import type { IEditor } from 'roosterjs-content-model-types';

/** What the editor uses of the account's assistant capabilities. It only passes the values on. */
export interface EditorAiPower {
  compose: unknown;
  composePromptExamples: unknown;
  composePromptTemplates?: readonly { name: string; template: unknown }[];
}

/** What the editor needs of the assistant. Without it the toolbar has no assistant item. */
export interface EditorAssistant {
  mode: 'ai-toolbar' | 'ai-button';
  /** The whole tools item in "ai-toolbar" mode; the button's content in "ai-button" mode. */
  content: ReactNode;
  /** Absent when the assistant is off for the account. */
  aiPower?: EditorAiPower;
  aiPanelVisible: boolean;
  hasInsertedAiGeneratedContent(): boolean;
  getScrollContainer?(): HTMLElement | undefined;
  highlightAiPanel(): void;
  setAiPanelPromptTemplate(template: unknown): void;
  composeAiPanelPlaceholderGenerator(options: {
    examples: unknown;
    setAiPanelPromptTemplate: (template: unknown) => void;
  }): () => ReactNode;
  showAiPanel(options: {
    editor: IEditor;
    editorDiv: HTMLElement;
    needUserPrompt: { type: 'text'; text: string };
    aiFeedGenerator: unknown;
    getScrollContainer: () => HTMLElement | undefined;
    placeholder: () => ReactNode;
    sceneIdentifier: 'new';
    enableCommands: boolean;
  }): void;
}
