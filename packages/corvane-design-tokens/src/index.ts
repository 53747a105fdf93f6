export * from './colorThemes.ts';
export * from './cssVariables.ts';
export * from './darkModeBaseTokens.ts';
export * from './darkThemes.ts';
export * from './lightHeaderThemes.ts';
export * from './pallwickThemes.ts';
export * from './tokens.ts';
