export * from './appLanguageResource.ts';
export * from './createAppLanguageProvider.tsx';
export * from './dateLocale.ts';
export * from './initMessageCatalogues.ts';
export * from './loadWidgetKitTexts.ts';
export * from './resolveSystemLanguage.ts';
export * from './useI18nThemeTokens.ts';
