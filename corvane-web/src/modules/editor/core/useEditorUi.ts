import { createContext, use } from 'react';
import type { LinkFormValues } from '../links/linkEditing.ts';
import type { PopoverManager } from '../popovers/usePopoverManager.ts';
import type { EditorSession } from './createEditorSession.ts';
import type { EditorView } from './editorContext.ts';

export interface OpenedLinkForm extends LinkFormValues {
  openedAt?: number;
  /** Where the user was writing, such as the title of an event. */
  fieldBefore?: HTMLElement;
}

export interface EditorUi {
  session: EditorSession;
  view: EditorView;
  popovers: PopoverManager;
  linkForm: OpenedLinkForm;
  /** For a link, or for what is selected. */
  openLinkForm(anchor?: HTMLAnchorElement): void;
}

export const EditorUiContext = createContext<EditorUi | undefined>(undefined);

export function useEditorUi(): EditorUi {
  const ui = use(EditorUiContext);
  if (!ui) throw new Error('useEditorUi must be used inside an editor');
  return ui;
}
