import { loadComposeViews } from '#web/modules/compose/index.ts';

/** These load with the editor's code, so the event form never waits for it. */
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
