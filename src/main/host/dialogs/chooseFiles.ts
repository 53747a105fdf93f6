import { dirname, join } from 'node:path';
import type { HostDialogs, OpenDialogOptions } from '../hostTypes.ts';
import type { ChromiumWindow } from '../windows/chromiumWindow.ts';

export interface FileChooser {
  dialogs: HostDialogs;
  title: string;
  /** Where the next dialog starts. */
  folder: string;
}

/**
 * Lets the desktop's own dialog choose the files for a page's file inputs. Without a desktop portal,
 * Chromium's dialog returns nothing for a double click or the Enter key.
 */
export async function chooseFilesWith(chooser: FileChooser, window: ChromiumWindow): Promise<void> {
  const { session } = window;

  async function choose(backendNodeId: number, isMultiple: boolean) {
    const { node } = await session.send('DOM.describeNode', { backendNodeId });
    const { accept = '', webkitdirectory } = readAttributes(node.attributes);
    const files = await chooser.dialogs.showOpenDialog({
      title: chooser.title,
      // The slash at the end tells the dialog programs that it is a folder.
      defaultPath: join(chooser.folder, '/'),
      parent: window,
      directory: webkitdirectory !== undefined,
      multiple: isMultiple && webkitdirectory === undefined,
      filters: await toFilters(accept),
    });
    if (files[0]) {
      chooser.folder = dirname(files[0]);
      await session.send('DOM.setFileInputFiles', { files, backendNodeId });
      return;
    }
    const { object } = await session.send('DOM.resolveNode', { backendNodeId });
    await session.send('Runtime.callFunctionOn', {
      objectId: object.objectId,
      functionDeclaration:
        'function () { this.dispatchEvent(new Event("cancel", { bubbles: true })) }',
    });
  }

  session.on('Page.fileChooserOpened', ({ backendNodeId, mode }) => {
    if (backendNodeId === undefined) return;
    // The page may be gone by the time that the user has chosen.
    choose(backendNodeId, mode === 'selectMultiple').catch(() => undefined);
  });
  await session.send('Page.setInterceptFileChooserDialog', { enabled: true });
}

/** The browser lists names and values in turn. */
function readAttributes(list: readonly string[] = []): Record<string, string> {
  return Object.fromEntries(
    list.flatMap((name, index) => (index % 2 === 0 ? [[name, list[index + 1] ?? '']] : [])),
  );
}

/** Reads ".eml,.msg" and "image/*". */
async function toFilters(accept: string): Promise<OpenDialogOptions['filters']> {
  const tokens = accept.split(',').map((token) => token.trim().toLowerCase());
  if (tokens.some((token) => !token || token.startsWith('*'))) return undefined;
  // A large table, which the start does without.
  const { default: mimeTypes } = await import('mime-types');
  const extensions = tokens.flatMap((token) => {
    if (token.startsWith('.')) return token.slice(1);
    const prefix = token.replace(/\*$/, '');
    return Object.entries(mimeTypes.extensions).flatMap(([type, known]) =>
      type === token || (prefix !== token && type.startsWith(prefix)) ? known : [],
    );
  });
  const patterns = extensions.slice(0, 5).map((extension) => `*.${extension}`);
  if (extensions.length === 0) return undefined;
  // The dialog programs tell "plan.XLSX" from "plan.xlsx".
  const allCases = extensions.flatMap((extension) => [extension, extension.toUpperCase()]);
  return [
    { name: patterns.join(' '), extensions: allCases },
    { name: '*', extensions: ['*'] },
  ];
}
