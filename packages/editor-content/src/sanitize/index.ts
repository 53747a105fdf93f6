// A separate entry, so that code which only cleans HTML does not load the editor core.
export * from './cssSpecificity.ts';
export * from './dangerousHrefSanitizer.ts';
export * from './inlineStyleTags.ts';
export * from './legacyTableCellPadding.ts';
export * from './preprocessHtmlDocument.ts';
export * from './sanitizeCssText.ts';
export * from './sanitizeForEditorDisplay.ts';
export { keepTableCaptions } from './tableCaptions.ts';
