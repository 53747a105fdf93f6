export type { FilePreviewEntry } from './FilePreviewModal.tsx';
export * from './previewEntries.tsx';
export * from './useFilePreview.tsx';
export * from './usePreviewLayerTexts.ts';
