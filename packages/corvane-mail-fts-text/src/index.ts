export * from './bodyProcessor.ts';
export * from './dataExtractor.ts';
export * from './keywordExpression.ts';
export * from './searchableMail.ts';
export * from './segmenter.ts';
