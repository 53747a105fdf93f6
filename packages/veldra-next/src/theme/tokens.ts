/** The name of a CSS variable, and its value. */
export type Variable = readonly [name: string, value: string];

export const CLASSIC_BORDER_RADIUS = { SMALL: '2px', MEDIUM: '4px', LARGE: '8px' };
/**
 * Needs the keys of the classic set, since BORDER_RADIUS is built from those.
 * `var(--vlx_10_large_border_radius)` then gives 8px under the classic look and 6px under the
 * modern one.
 */
export const MODERN_BORDER_RADIUS = { SMALL: '2px', MEDIUM: '4px', LARGE: '6px' };

export const CLASSIC_BOX_SHADOWS = {
  Shadow_XS: '0px 1px 2px 0px rgba(0, 0, 0, 0.04)',
  Shadow_S: '0px 2px 8px 0px rgba(0, 0, 0, 0.08)',
  Shadow_M: '0px 4px 24px 0px rgba(0, 0, 0, 0.1)',
  Shadow_L: '0px 8px 32px 0px rgba(0, 0, 0, 0.12)',
};
/**
 * A value may hold several shadows, separated by commas. floatingSurface puts Shadow_L after a
 * shadow of its own, so it must stay valid inside such a list.
 */
export const MODERN_BOX_SHADOWS = {
  Shadow_XS: '0px 0px 1px 0px rgba(112, 144, 176, 0.24), 0px 2px 8px 0px rgba(112, 144, 176, 0.08)',
  Shadow_S: '0px 0px 1px 0px rgba(112, 144, 176, 0.24), 0px 6px 24px 4px rgba(112, 144, 176, 0.12)',
  Shadow_M: '0px 6px 24px 4px rgba(112, 144, 176, 0.12)',
  Shadow_L: '0px 0px 1px 0px rgba(0, 0, 0, 0.12), 0px 8px 24px 0px rgba(53, 64, 90, 0.12)',
};

/**
 * Declarations and references both get their names here, so they agree: 'Shadow_L' with
 * 'box_shadow' gives `--vlx_10_shadow_l_box_shadow`.
 */
const nameVariable = (key: string, suffix: string) => `--vlx_10_${key.toLowerCase()}_${suffix}`;

const toVariables = (tokens: Readonly<Record<string, string>>, suffix: string): Variable[] =>
  Object.entries(tokens).map(([key, value]) => [nameVariable(key, suffix), value]);

/**
 * Object.fromEntries types its keys as plain strings; the cast brings the token keys back, so a
 * misspelt one fails to compile.
 */
const toReferences = <Key extends string>(tokens: Readonly<Record<Key, string>>, suffix: string) =>
  Object.fromEntries(
    Object.keys(tokens).map((key) => [key, `var(${nameVariable(key, suffix)})`]),
  ) as Record<Key, string>;

export const CLASSIC_BORDER_RADIUS_VARS = toVariables(CLASSIC_BORDER_RADIUS, 'border_radius');
export const MODERN_BORDER_RADIUS_VARS = toVariables(MODERN_BORDER_RADIUS, 'border_radius');
export const CLASSIC_BOX_SHADOW_VARS = toVariables(CLASSIC_BOX_SHADOWS, 'box_shadow');
export const MODERN_BOX_SHADOW_VARS = toVariables(MODERN_BOX_SHADOWS, 'box_shadow');

/** References to the variables: a component that uses them follows the provider's look. */
export const BORDER_RADIUS = toReferences(CLASSIC_BORDER_RADIUS, 'border_radius');
export const BOX_SHADOWS = toReferences(CLASSIC_BOX_SHADOWS, 'box_shadow');
