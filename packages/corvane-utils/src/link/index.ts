export * from './additionalEmailTlds.ts';
export * from './linkDetector.ts';
export * from './linkSegments.ts';
