import { createEditorSession } from './createEditorSession.ts';

/** Runs an editor outside the document, so that its code is compiled before the first one mounts. */
export function warmUpEditor(initialContent: string): void {
  const session = createEditorSession({
    root: document.createElement('div'),
    area: document.createElement('div'),
    isDarkMode: false,
    getProps: () => ({ initialContent }),
    onViewChange: () => undefined,
    showError: () => undefined,
  });
  session.handle.getContent();
  session.dispose();
}
