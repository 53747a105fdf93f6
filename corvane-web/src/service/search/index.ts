export * from './createSearchKeywordFieldsStorage.ts';
export * from './searchHistory.ts';
