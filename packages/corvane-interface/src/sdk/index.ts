export * from './actions.ts';
export * from './mail.ts';
export * from './mailFilterMode.ts';
export * from './signature.ts';
