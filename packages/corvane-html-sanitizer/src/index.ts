export * from './profiles.ts';
export * from './sanitizeHtml.ts';
