export * from './chooseFile.ts';
export * from './delayView.ts';
export * from './endDuring.ts';
export * from './findAccessibilityFaults.ts';
export * from './holdFormReads.ts';
export * from './renderFeature.tsx';
export * from './renderMainWindow.tsx';
export * from './whenFormsKept.ts';
