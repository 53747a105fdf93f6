import { createEditorSession } from './createEditorSession.ts';

/**
 * Runs an editor and types into it outside the document, so that its code is compiled before the
 * first one mounts and gets its first key.
 */
export async function warmUpEditor(initialContent: string): Promise<void> {
  const showError = () => undefined;
  const root = document.createElement('div');
  const session = createEditorSession({
    root,
    area: document.createElement('div'),
    isDarkMode: false,
    getProps: () => ({ initialContent, showError }),
    onViewChange: () => undefined,
    showError,
  });
  session.handle.getContent();
  root.dispatchEvent(new KeyboardEvent('keydown', { key: 'a' }));
  root.firstElementChild?.replaceChildren('a');
  root.dispatchEvent(new InputEvent('input', { data: 'a' }));
  // The editor observes its mutations in a microtask.
  await Promise.resolve();
  session.updateFormatState();
  session.dispose();
}
