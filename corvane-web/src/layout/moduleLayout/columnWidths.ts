/**
 * Holds the pixel limits and defaults of the columns, and the clamp that keeps a width within a
 * range.
 */
export const MinNavigationWidth = 220;
export const MaxNavigationWidth = 535;
export const DefaultNavigationWidth = 232;
export const CollapsedNavigationWidth = 64;
export const NavigationCollapseTriggerWidth = 150;
export const MinListWidth = 360;
export const MaxListWidth = 795;
export const DefaultListWidth = 400;

export type WidthRange = readonly [min: number, max: number];

export const NavigationWidthRange: WidthRange = [MinNavigationWidth, MaxNavigationWidth];
/**
 * Starts at 64 instead of 220, so that a drag can get below the collapse threshold.
 */
export const SupportCollapsedNavigationWidthRange: WidthRange = [
  CollapsedNavigationWidth,
  MaxNavigationWidth,
];
export const ListWidthRange: WidthRange = [MinListWidth, MaxListWidth];

/**
 * Both ends are allowed: 300 in the list's range gives 360.
 */
export function numberClamp(value: number, min: number, max: number): number {
  if (min > max) throw new Error('min must be less than max');
  return Math.min(Math.max(value, min), max);
}
