export * from './watermark.ts';
