import { type TokenSet, tokens } from './tokens.ts';

export const blue: TokenSet = {
  ...tokens,
  colorPrimary: '#2C83DB',
  colorPrimary2: 'rgba(44, 131, 219, 0.48)',
  colorPrimary3: 'rgba(44, 131, 219, 0.12)',
  colorPrimaryHover: '#327FCD',
  colorPrimaryActive: '#377ABE',
  headerColorBackground: '#2C83DB',
  menuColorTextDefault: '#2c83db',
};

export const gold: TokenSet = {
  ...tokens,
  colorPrimary: '#B89A5F',
  colorPrimary2: 'rgba(184, 154, 95, 0.48)',
  colorPrimary3: 'rgba(184, 154, 95, 0.12)',
  colorPrimaryHover: '#A58C5A',
  colorPrimaryActive: '#968154',
  headerColorBackground: '#B89A5F',
  menuColorTextDefault: '#B89A5F',
};

export const green: TokenSet = {
  ...tokens,
  colorPrimary: '#0C7F42',
  colorPrimary2: 'rgba(12, 127, 66, 0.48)',
  colorPrimary3: 'rgba(12, 127, 66, 0.12)',
  colorPrimaryHover: '#127942',
  colorPrimaryActive: '#156C3E',
  headerColorBackground: '#0c7f42',
  menuColorTextDefault: '#0C7F42',
};

export const lakeBlue: TokenSet = {
  ...tokens,
  colorPrimary: '#00869E',
  colorPrimary2: 'rgba(0, 134, 158, 0.48)',
  colorPrimary3: 'rgba(0, 134, 158, 0.12)',
  colorPrimaryHover: '#057E93',
  colorPrimaryActive: '#117384',
  headerColorBackground: '#00869E',
  menuColorTextDefault: '#00869E',
};

export const pink: TokenSet = {
  ...tokens,
  colorPrimary: '#E64077',
  colorPrimary2: 'rgba(230, 64, 119, 0.48)',
  colorPrimary3: 'rgba(230, 64, 119, 0.12)',
  colorPrimaryHover: '#DE4678',
  colorPrimaryActive: '#CE406F',
  headerColorBackground: '#E64077',
  menuColorTextDefault: '#E64077',
};

export const midAutumn: TokenSet = {
  ...tokens,
  colorPrimary: '#1A4F75',
  colorPrimary2: 'rgba(26, 79, 117, 0.48)',
  colorPrimary3: 'rgba(26, 79, 117, 0.12)',
  colorPrimaryHover: '#194769',
  colorPrimaryActive: '#1D425D',
  headerColorBackground: '#1A4F75',
  menuColorTextDefault: '#1A4F75',
};

/** A red header over the default colours. */
export const red: TokenSet = { ...tokens, headerColorBackground: '#db433d' };
