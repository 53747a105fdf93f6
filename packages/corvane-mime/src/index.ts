export * from './parseMailFile.ts';
