export * from './mailGroup.ts';
export * from './recipientType.ts';
