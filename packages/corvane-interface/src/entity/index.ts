export * from './antiSpam.ts';
export * from './autoForward.ts';
export * from './calendar.ts';
export * from './mail/index.ts';
export * from './messageRule.ts';
export * from './people/index.ts';
export * from './search.ts';
