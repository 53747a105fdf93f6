export * from './profiles.ts';
export * from './sanitizeHtml.ts';
export * from './sanitizeHtmlInSteps.ts';
