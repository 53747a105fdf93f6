export {
  ACTION_COPY_FAIL,
  ACTION_CUT_FAIL,
  ACTION_PASTE_FAIL,
  createHighPriorityCorePlugin,
} from './clipboardHooks.ts';
export * from './copyFragment.ts';
export * from './eventTransfer.ts';
export * from './fragments.ts';
export * from './htmlClipboardPlugin.ts';
export { type PasteMode, pasteFromClipboard } from './pasteFromClipboard.ts';
export * from './privateItems.ts';
export * from './transfer.ts';
