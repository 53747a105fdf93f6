export * from './contributions.ts';
export * from './useAccountExtensions.ts';
export * from './useFeatureSetFromExtensions.ts';
export * from './watermarkPrintedBody.ts';
