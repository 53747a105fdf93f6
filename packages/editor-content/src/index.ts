export {
  BODY_PART_OVERLAP,
  BODY_PART_SELECTOR,
  isBodyPart,
  isTopLevel,
} from './layout/bodyParts.ts';
export * from './layout/clearPartialLayoutText.ts';
export { keepListsApart } from './lists/listStructure.ts';
export * from './lists/listTabStylePlugin.ts';
export * from './mentions/mailMention.ts';
export * from './mentions/mailMentionClipboardPlugin.ts';
export * from './pallDoc/normalizePallDocFragment.ts';
export * from './pipeline/conversionOptions.ts';
export * from './pipeline/editorContent.ts';
export { withLightColors } from './pipeline/inlineStyles.ts';
export { joinUndoStep } from './pipeline/joinUndoStep.ts';
export * from './pipeline/listItemElements.ts';
export { keepSpacesBetweenRuns } from './pipeline/paragraphText.ts';
export { readPreservedBlockClassName } from './pipeline/preservedBlocks.ts';
export { processPastedText } from './pipeline/receivedText.ts';
export * from './pipeline/visitParagraphs.ts';
export * from './sanitize/index.ts';
export * from './tables/bandedRows.ts';
export * from './tables/borderEditing.ts';
export * from './tables/cellFormat.ts';
export * from './tables/cellSpacing.ts';
export * from './tables/scrollContainer.ts';
