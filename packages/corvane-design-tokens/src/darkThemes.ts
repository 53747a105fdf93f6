import { darkModeBaseTokens } from './darkModeBaseTokens.ts';
import { pallwick, pallwickV8 } from './pallwickThemes.ts';
import { type TokenSet, tokens } from './tokens.ts';

/** The default set in dark mode. */
export const dark: TokenSet = { ...tokens, ...darkModeBaseTokens };

export const pallwickDark: TokenSet = { ...pallwick, ...darkModeBaseTokens };

export const pallwickV8Dark: TokenSet = {
  ...pallwickV8,
  ...darkModeBaseTokens,
  colorPrimary: 'rgba(51,133,255,1)',
  colorPrimaryHover: 'rgba(0,61,153,1)',
};
