export * from './tabKey.ts';
export * from './typeAhead.ts';
export * from './typeKey.ts';
export * from './userInput.ts';
