export * from './Header.tsx';
export * from './IFramePreview.tsx';
export * from './ImagePreview.tsx';
export * from './PreviewLayer.tsx';
export * from './previewOption.ts';
export { UnsupportedPreview } from './UnsupportedPreview.tsx';
