import { type TokenSet, tokens } from './tokens.ts';

/** Dark icons and text for sets whose header is light. */
export const lightBase: TokenSet = {
  ...tokens,
  headerIconColor: 'rgba(23, 26, 29, 0.6)',
  headerIconButtonHoverBackgroundColor: 'rgba(126, 134, 142, 0.16)',
  headerTagBackgroundColor: 'rgba(23, 26, 29, 0.24)',
  headerTagBackgroundHoverColor: 'rgba(23, 26, 29, 0.4)',
  headerTagColor: '#fff',
  globalSearchTextDefault: 'rgba(23, 26, 29, 0.4)',
  globalSearchTextActive: 'rgba(23, 26, 29, 1)',
  globalSearchIconColor: 'rgba(23, 26, 29, 0.4)',
  globalSearchIconColorActive: 'rgba(23, 26, 29, 0.6)',
  globalSearchBorderColor: 'rgba(131, 137, 143, 0.16)',
  globalSearchBorderColorActive: 'rgba(198, 213, 255, 1)',
};

export const silver: TokenSet = { ...lightBase, headerColorBackground: '#f6f6f6' };

// The translucent headers let the theme's background picture through.
export const flower: TokenSet = { ...silver, headerColorBackground: 'rgba(255, 255, 255, 0.6)' };
export const leaf: TokenSet = { ...lightBase, headerColorBackground: 'rgba(255, 255, 255, 0.36)' };
export const animal: TokenSet = {
  ...lightBase,
  headerColorBackground: 'rgba(255, 255, 255, 0.26)',
};
export const plant: TokenSet = { ...lightBase, headerColorBackground: 'rgba(255, 255, 255, 0.26)' };
export const car: TokenSet = { ...lightBase, headerColorBackground: 'rgba(255, 255, 255, 0.26)' };
export const seaside: TokenSet = {
  ...lightBase,
  headerColorBackground: 'rgba(255, 255, 255, 0.36)',
};
export const shell: TokenSet = { ...lightBase, headerColorBackground: 'rgba(255, 255, 255, 0.36)' };
export const glacier: TokenSet = {
  ...lightBase,
  headerColorBackground: 'rgba(255, 255, 255, 0.46)',
};
