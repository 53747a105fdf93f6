import { loadComposeViews } from '#web/modules/compose/index.ts';

export const {
  autoSaveIntervalMs,
  ComposeAttachmentEntry,
  ComposeAttachments,
  ComposeSenderInfo,
  createTypingPause,
  fieldParts,
  pageParts,
  RecipientField,
  useComposeDrop,
  useMentionSearch,
  waitForPendingEditorChanges,
} = await loadComposeViews();
