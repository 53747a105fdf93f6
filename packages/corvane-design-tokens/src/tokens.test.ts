import { expect, test } from 'vitest';
import * as colorThemes from './colorThemes.ts';
import type { TokenKey, TokenSet } from './index.ts';
import * as sets from './index.ts';
import * as lightHeaderThemes from './lightHeaderThemes.ts';

const { dark, flower, lightBase, pallwick, pallwickV8, pallwickV8Dark, red, tokens } = sets;

function changedKeys(set: TokenSet, base: TokenSet) {
  return (Object.keys(set) as TokenKey[]).filter((key) => set[key] !== base[key]);
}

test('each set layers its own keys over its base', () => {
  expect(changedKeys(red, tokens)).toEqual(['headerColorBackground']);
  expect(changedKeys(flower, lightBase)).toEqual(['headerColorBackground']);
  expect(changedKeys(pallwickV8, pallwick)).toEqual([
    'colorPrimary',
    'colorPrimaryHover',
    'colorPrimaryActive',
  ]);
  expect(pallwickV8Dark.colorPrimary).toBe('rgba(51,133,255,1)');
  expect(pallwickV8Dark.colorPrimary3).toBe(pallwick.colorPrimary3);
  expect(pallwickV8Dark.colorTextPrimary).toBe(dark.colorTextPrimary);
});

test('variable names split capitals letter by letter', () => {
  const variables = new Map(sets.TAILWIND_CSS_VAR_ENTRIES);
  expect(variables.size).toBe(32);
  expect(variables.get('fontSizeXXL')).toBe('--dt-font-size-x-x-l');
  expect(variables.get('colorBackgroundLayoutVerticalTabs')).toBe(
    '--dt-color-background-layout-vertical-tabs',
  );
});

type Rgba = readonly [red: number, green: number, blue: number, alpha: number];

function parseColor(value: string): Rgba {
  const hex = /^#(..)(..)(..)$/.exec(value.replace(/^#(.)(.)(.)$/, '#$1$1$2$2$3$3'));
  const parts = hex
    ? hex.slice(1).map((part) => Number.parseInt(part, 16))
    : [...value.matchAll(/[\d.]+/g)].map(Number);
  const [r = Number.NaN, g = Number.NaN, b = Number.NaN, alpha = 1] = parts;
  return [r, g, b, alpha];
}

function over([r, g, b, alpha]: Rgba, below: Rgba): Rgba {
  const mix = (top: number, bottom: number) => top * alpha + bottom * (1 - alpha);
  return [mix(r, below[0]), mix(g, below[1]), mix(b, below[2]), 1];
}

function luminance(color: Rgba) {
  const [r = 0, g = 0, b = 0] = color.slice(0, 3).map((channel) => {
    const part = channel / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

/** How far a text stands out from what lies below it; translucent colours are laid over `ground`. */
function contrast(set: TokenSet, text: TokenKey, background: TokenKey, ground: TokenKey) {
  const back = over(parseColor(set[background]), parseColor(set[ground]));
  const [high = 0, low = 0] = [luminance(over(parseColor(set[text]), back)), luminance(back)].sort(
    (a, b) => b - a,
  );
  return (high + 0.05) / (low + 0.05);
}

type Pairs = [texts: TokenKey[], backgrounds: TokenKey[], ground?: TokenKey][];

const content: Pairs = [
  [
    [
      'colorTextPrimary',
      'colorTextSecondary',
      'colorTextTertiary',
      'colorTextError',
      'colorTextSuccess',
      'colorTextWarn',
      'colorLinkPrimary',
      'colorTextImportantSecondary',
    ],
    ['colorBackgroundContainer', 'colorBackgroundSecondary', 'colorBackgroundElevated'],
  ],
  [
    ['colorTextPrimary', 'colorTextSecondary', 'buttonColorDefaultText'],
    [
      'colorBackgroundLayout',
      'colorBackgroundLayoutVerticalTabs',
      'colorBackgroundCheckedDefault',
      'colorOverlayPress',
      'colorPrimary3',
    ],
  ],
  [['colorTextPrimary'], ['colorBackgroundTagPrimary', 'aiReplyButtonColorBackgroundHover']],
  [['colorNormal'], ['colorNormal3']],
  [['colorOrange1'], ['colorOrange3']],
  [['colorTagActivePrimary'], ['colorBackgroundTagActivePrimary']],
  [['mailGroupAvatarColor'], ['mailGroupAvatarBackgrounColor']],
  [['newMailNotificationTextColor'], ['newMailNotificationBackground']],
  [['previewHeaderColorText'], ['previewHeaderColorBackground']],
  [['signatureTipsTextColor'], ['signatureTipsBackgroundColor']],
  [['tooltipTextColorPrimary'], ['tooltipColorBackground']],
];

/** The other themes take these colours from their accent or picture, with less contrast. */
const headerAndAccent: Pairs = [
  [
    ['menuColorTextDefault'],
    ['colorBackgroundContainer', 'colorBackgroundSecondary', 'colorBackgroundElevated'],
  ],
  [['headerIconColor'], ['headerIconButtonHoverBackgroundColor'], 'headerColorBackground'],
  [
    ['globalSearchTextDefault', 'globalSearchTextActive'],
    ['globalSearchBackgroundHover'],
    'headerColorBackground',
  ],
  // White stands on every filled button.
  [['headerTagColor'], ['colorPrimary', 'colorPrimaryHover', 'colorPrimaryActive']],
];

function findWeakPairs(set: TokenSet, pairs: Pairs) {
  return pairs.flatMap(([texts, backgrounds, ground = 'colorBackgroundContainer']) =>
    texts.flatMap((text) =>
      backgrounds
        .map((background) => ({ text, background, ratio: contrast(set, text, background, ground) }))
        .filter(({ ratio }) => !(ratio >= 4.5)),
    ),
  );
}

test.each([
  ['light', tokens],
  ['dark', dark],
] as const)('texts of the %s set can be read on every surface that they stand on', (_, set) => {
  expect(findWeakPairs(set, [...content, ...headerAndAccent])).toEqual([]);
});

test.each(Object.entries({ ...colorThemes, ...lightHeaderThemes }))(
  'content can be read in the %s theme, light and dark',
  (_, set) => {
    expect(findWeakPairs(set, content)).toEqual([]);
    expect(findWeakPairs({ ...set, ...sets.darkModeBaseTokens }, content)).toEqual([]);
  },
);
