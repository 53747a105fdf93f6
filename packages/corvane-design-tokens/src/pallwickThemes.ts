import { lightBase } from './lightHeaderThemes.ts';
import type { TokenSet } from './tokens.ts';

/** The look inside the messaging product. */
export const pallwick: TokenSet = {
  ...lightBase,
  tabMenuItemWith: '100%',
  colorPrimary: '#007FFF',
  colorPrimary2: 'rgba(0,127,255,0.48)',
  colorPrimary3: 'rgba(0,127,255,0.12)',
  colorPrimaryHover: '#0075EB',
  colorPrimaryActive: '#006AD6',
  colorPrimaryDisabled: 'rgba(0, 127, 255, 0.24)',
  colorTextImportantSecondary: '#007FFF',
  menuColorTextDefault: '#007FFF',
  tooltipTextColorPrimary: '#fff',
  tooltipColorBackground: '#45484a',
};

/** The look inside the messaging product's eighth generation. */
export const pallwickV8: TokenSet = {
  ...pallwick,
  colorPrimary: 'rgba(0,102,255,1)',
  colorPrimaryHover: 'rgba(36,145,255,1)',
  colorPrimaryActive: 'rgba(0,82,204,1)',
};
