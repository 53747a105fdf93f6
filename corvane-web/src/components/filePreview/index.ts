export type { FilePreviewEntry } from './FilePreviewModal.tsx';
export * from './previewEntries.tsx';
export * from './useFilePreview.tsx';
export * from './useLatePrint.ts';
export * from './usePreviewLayerTexts.ts';
