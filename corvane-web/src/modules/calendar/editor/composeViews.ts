import { loadComposeViews } from '#web/modules/compose/index.ts';

export const {
  ComposeAttachmentEntry,
  ComposeAttachments,
  ComposeSenderInfo,
  fieldParts,
  pageParts,
  RecipientField,
  useComposeDrop,
  useMentionSearch,
  waitForPendingEditorChanges,
} = await loadComposeViews();
