import type { EngineController } from '../../engine/index.ts';
import { ACTION_PASTE_FAIL } from './clipboardHooks.ts';
import { CustomDataTransfer, MIME_TYPES } from './transfer.ts';

/** How a paste is meant, for plug-ins: in the format of the text around, or without any. */
export type PasteMode = 'match' | 'text';

/** Reads what a paste by key would bring. It needs the user's permission, or the host's. */
async function readClipboard(isTextOnly: boolean): Promise<CustomDataTransfer> {
  const transfer = new CustomDataTransfer();
  for (const item of await navigator.clipboard.read()) {
    for (const type of [MIME_TYPES.HTML, MIME_TYPES.TEXT]) {
      if (!item.types.includes(type) || (isTextOnly && type !== MIME_TYPES.TEXT)) continue;
      transfer.setData(type, await (await item.getType(type)).text());
    }
  }
  return transfer;
}

/** Pastes for an entry of a menu: a page can't press the keys by itself. */
export async function pasteFromClipboard(
  controller: EngineController,
  mode?: PasteMode,
): Promise<void> {
  if (controller.readOnly) return;
  const { document } = controller.value;
  try {
    const clipboardData = await readClipboard(mode === 'text');
    // Reading may have waited for the user. By then the caret may be elsewhere.
    if (controller.isDestroyed || controller.value.document !== document) return;
    controller.insertMode = mode;
    controller.run('onPaste', { clipboardData, preventDefault: () => undefined });
  } catch (error) {
    const payload = { isShortcut: false, error };
    controller.run('onAction', { type: ACTION_PASTE_FAIL, payload });
  } finally {
    controller.clearInsertMode();
  }
}
