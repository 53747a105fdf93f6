/*
 * Turns packed ARGB numbers and hex strings into CSS colours, and picks an event's own colour
 * before that of its calendar, which is then drawn opaque.
 */
import type { EventInstance, NavCache, NavModel } from './types.ts';

/** An alpha byte of 0 counts as opaque, so six-digit colours need none. */
export function transFromARGB(color: number, forceAlfa?: number): string {
  // Shifting turns NaN into 0, so a colour string that can't be parsed ends up as opaque black.
  const [alpha = 0, red, green, blue] = [24, 16, 8, 0].map((shift) => (color >>> shift) & 0xff);
  return `rgba(${red},${green},${blue},${forceAlfa || alpha / 255 || 1})`;
}

export const genHexFromColor = (color: string) => color.replace('#', '');

export function getNavColor({ color }: NavModel, forceAlfa?: number): string {
  return transFromARGB(Number.parseInt(genHexFromColor(color), 16), forceAlfa);
}

export function getEventColor(event: EventInstance, navCache: NavCache): string | undefined {
  const navModel = navCache.get(event.navId);
  return event.color ?? (navModel && getNavColor(navModel, 1));
}
