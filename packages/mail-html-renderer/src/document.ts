export { baseStyles } from './frame/bodyStyles.ts';
export * from './frame/fillDocument.ts';
