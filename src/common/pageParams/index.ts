export * from './getOlymInitErrorI18nKey.ts';
export * from './isPageParams.ts';
export * from './loginErrorI18nKeys.ts';
export * from './pageParams.ts';
export * from './resolveAppViewParams.ts';
