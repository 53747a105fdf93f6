/** The token keys that styles may also read as CSS custom properties. */
export const TAILWIND_TOKEN_KEYS = [
  'colorTextPrimary',
  'colorTextSecondary',
  'colorTextTertiary',
  'colorTextDisabled',
  'colorTextError',
  'colorTextSuccess',
  'colorTextWarn',
  'colorBackgroundContainer',
  'colorBackgroundLayout',
  'colorBackgroundElevated',
  'colorBackgroundHoverPrimary',
  'colorBackgroundCheckedDefault',
  'colorBackgroundSecondary',
  'colorOverlayHover',
  'colorOverlayPress',
  'colorLineLight',
  'colorBackgroundLayoutVerticalTabs',
  'colorBorderPrimary',
  'colorBorderFourth',
  'colorPrimary',
  'colorLinkPrimary',
  'fontSizeS',
  'fontSizeM',
  'fontSizeML',
  'fontSizeL',
  'fontSizeXL',
  'fontSizeXXL',
  'radiusTertiary',
  'radiusSecondary',
  'radiusPrimary',
  'boxShadowS',
  'boxShadowM',
] as const;

type CssVariableEntry = readonly [key: (typeof TAILWIND_TOKEN_KEYS)[number], variable: string];

/** Each of these keys with the name of its CSS custom property. */
export const TAILWIND_CSS_VAR_ENTRIES: readonly CssVariableEntry[] = TAILWIND_TOKEN_KEYS.map(
  (key) => [key, `--dt-${key.replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`)}`],
);
