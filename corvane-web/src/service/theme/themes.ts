import * as tokenSets from 'corvane-design-tokens';
import { customConfiguration } from '#common/customConfig/index.ts';
import { assetsResolver } from '../assets/index.ts';

/** Themes with a plain header. */
export const ThemeIdGroupOne = [
  'default',
  'blue',
  'silver',
  'red',
  'gold',
  'green',
  'lakeBlue',
  'pink',
  'midAutumn',
] as const;

/** Themes with a background picture. */
export const ThemeIdGroupTwo = [
  'flower',
  'leaf',
  'animal',
  'plant',
  'car',
  'seaside',
  'shell',
  'glacier',
] as const;

const themeIds = [...ThemeIdGroupOne, ...ThemeIdGroupTwo];
export type ThemeId = (typeof themeIds)[number];

export const toThemeId = (value: unknown): ThemeId =>
  themeIds.find((id) => id === value) ?? 'default';

export interface Theme {
  themeId: ThemeId;
  isDarkMode: boolean;
  tokens: tokenSets.TokenSet;
  /** The logo that is legible on this theme's header. */
  themeLogoURL: string;
  /** For `GlobalStyle`. */
  rootBgImageSrc?: string;
  headerBgImageSrc?: string;
}

/** The picture that stands for a theme in the theme chooser. */
export const getThemeCoverSrc = (themeId: ThemeId) =>
  assetsResolver.resolve(`image/themeCover/${themeId}.jpg`);

/** Dark mode keeps a theme's accent colour and drops its header colour and pictures. */
export function resolveTheme(themeId: ThemeId, isDarkMode: boolean): Theme {
  const lightTokens = getLightTokens(themeId);
  const hasPicture = ThemeIdGroupTwo.some((id) => id === themeId);
  const hasLightHeader =
    !isDarkMode && lightTokens.headerIconColor === tokenSets.lightBase.headerIconColor;
  const picture = (folder: string, isShown: boolean) =>
    isShown && !isDarkMode ? assetsResolver.resolve(`image/${folder}/${themeId}.svg`) : undefined;
  return {
    themeId,
    isDarkMode,
    tokens: isDarkMode ? { ...lightTokens, ...tokenSets.darkModeBaseTokens } : lightTokens,
    themeLogoURL: assetsResolver.resolve(`image/logo/ent_${hasLightHeader ? 'dark' : 'light'}.png`),
    rootBgImageSrc: picture('appBg', hasPicture),
    headerBgImageSrc: picture('headerBg', themeId === 'midAutumn'),
  };
}

function getLightTokens(themeId: ThemeId): tokenSets.TokenSet {
  // biome-ignore lint/performance/noDynamicNamespaceImportAccess: every set can be chosen.
  return themeId === 'default' ? customConfiguration.features.themeTokens : tokenSets[themeId];
}
