export * from './unescapeHtmlEntities.ts';
