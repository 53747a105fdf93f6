export * from './ORVIKPluginSurvey.ts';
export type * from './types.ts';
