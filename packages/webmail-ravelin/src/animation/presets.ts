/*
 * Builds animation definitions as plain data; nothing moves until one is passed to `animate`.
 * Two-frame presets go through `define`, directly or by way of `slide` or `translate`, while the
 * dialog's opening and the turns list their frames themselves. Lengths and angles are bare
 * numbers, to which `toNativeFrames` adds the units. The end frame isn't kept once the animation
 * is over, so a caller who wants that state has to set it on the element.
 */
import type { AnimationDefinition, AnimationFrame, PlayParam } from './definition.ts';

/**
 * `define` supplies the percentages, so its callers describe only the styles.
 */
type Frame = Omit<AnimationFrame, 'p'>;
type FrameStyles = NonNullable<AnimationFrame['attributes']>;

interface Box {
  width: number;
  height: number;
}

// Durations are in milliseconds; 0 counts as not given. What comes in eases out, and what leaves
// eases in.

export function zoomin(x: number, y: number, scale: number, duration?: number) {
  // The translation stands before the scale, so it isn't scaled: with x 100 and scale 0.5 the
  // element starts 100 px to the right, not 50.
  const away = { transform: { translateX: x, translateY: y, scale } };
  return define('zoom-in', zoomParam('ease-out', duration), away, zoomedPlace);
}

export function zoomout(x: number, y: number, scale: number, duration?: number) {
  const away = { transform: { translateX: x, translateY: y, scale } };
  return define('zoom-out', zoomParam('ease-in', duration), zoomedPlace, away);
}

export function dialogOpen(): AnimationDefinition {
  // Needs more than two frames: it grows past full size to 1.1 at 210 ms, then settles back by 300
  // ms.
  return {
    playParam: { duration: 300, timing: 'ease' },
    animSetting: { animType: 'dialog-open' },
    keyframe: [
      { p: '0%', transform: { scale: 0.2 }, attributes: { opacity: 0 } },
      { p: '70%', transform: { scale: 1.1 }, attributes: { opacity: 0.9 } },
      { p: '85%', transform: { scale: 1.05 }, attributes: { opacity: 1 } },
      { p: '100%', transform: { scale: 1 }, attributes: { opacity: 1 } },
    ],
  };
}

export function dialogClose() {
  return translateVertical(1000, false, 400);
}

export function splitViewOpen() {
  return define(
    'splitview-open',
    { duration: 200, timing: 'ease-out' },
    { transform: { scale: 0.2 }, attributes: { opacity: 0 } },
    { transform: { scale: 1 }, attributes: { opacity: 1 } },
  );
}

/** Widens a progress bar. Nothing to animate when it doesn't grow. */
export function progress(start: number, end: number): AnimationDefinition | undefined {
  if (start >= end) return undefined;
  // 10 ms per pixel, held between 200 and 800: 30 px of growth takes 300 ms.
  const duration = Math.min(Math.max((end - start) * 10, 200), 800);
  return define(
    'progress',
    { duration },
    { attributes: { width: start } },
    { attributes: { width: end } },
  );
}

export function dropdown(isFadeIn: boolean) {
  // Drops in from 20 px above, and on leaving moves on to 20 px below.
  return slide('dropdown', 'translateY', -20, isFadeIn, 150);
}

export function pullup(isFadeIn: boolean) {
  return slide('pullup', 'translateY', 20, isFadeIn, 150);
}

export function slideLeft(offsetX: number, isFadeIn: boolean, duration?: number) {
  return slide('slide-left', 'translateX', offsetX, isFadeIn, duration || 200);
}

export function slideRight(offsetX: number, isFadeIn: boolean, duration?: number) {
  // The sign is turned so that a positive offset moves right both ways: 20 gives -20 to 0 coming
  // in and 0 to 20 going out.
  return slide('slide-right', 'translateX', -offsetX, isFadeIn, duration || 200);
}

export function attributeTransition(
  start: FrameStyles,
  end: FrameStyles,
  duration?: number,
  timing?: string,
) {
  const playParam = { duration: duration || 200, timing };
  return define('attribute-transition', playParam, { attributes: start }, { attributes: end });
}

export function treeNodeExpand(height: number) {
  const playParam = { duration: treeNodeDuration(height) };
  return define('tree-node-expand', playParam, heightOf(0), heightOf(height));
}

export function treeNodeCollapse(height: number) {
  const playParam = { duration: treeNodeDuration(height) };
  return define('tree-node-collapse', playParam, heightOf(height), heightOf(0));
}

export function fade(
  startOpacity: number,
  endOpacity: number,
  duration?: number,
  timing?: string,
): AnimationDefinition | undefined {
  // `animate` accepts undefined and resolves at once, so the result can be passed on as it is.
  if (startOpacity === endOpacity) return undefined;
  return define(
    'fade',
    { duration: duration || 300, timing },
    { attributes: { opacity: startOpacity } },
    { attributes: { opacity: endOpacity } },
  );
}

export function translateVertical(offsetY: number, isEntering: boolean, duration?: number) {
  return translate('translate-vertical', 'translateY', offsetY, isEntering, duration);
}

export function translateHorizon(offsetX: number, isEntering: boolean, duration?: number) {
  return translate('translate-horizon', 'translateX', offsetX, isEntering, duration);
}

export function maximize({ width, height }: Box) {
  return turn('maximize', -45, { top: 0, left: 0, width, height });
}

export function maximizeRestore({ top, left, width, height }: Box & { top: number; left: number }) {
  return turn('maximize-restore', 45, { top, left, width, height });
}

const zoomedPlace = { transform: { translateX: 0, translateY: 0, scale: 1 } };

function zoomParam(timing: string, duration = 0): PlayParam {
  // The pivot is the top left corner, so x and y say where that corner lies, whatever the scale.
  return { duration: duration || 300, timing, transformOrigin: '0% 0%' };
}

function treeNodeDuration(height: number): number {
  // 50 ms for each 30 px, up to 500 from a height of 300: 120 px takes 200 ms. A height of 0 gives
  // 0, which `animate` keeps, as its default replaces only undefined.
  return Math.min((height / 30) * 50, 500);
}

function heightOf(height: number): Frame {
  return { attributes: { height } };
}

function define(
  animType: string,
  playParam: PlayParam,
  start: Frame,
  end: Frame,
): AnimationDefinition {
  return {
    playParam,
    animSetting: { animType },
    keyframe: [
      { p: '0%', ...start },
      { p: '100%', ...end },
    ],
  };
}

/** Fades in from `offset`, or goes on in the same direction and fades out. */
function slide(
  animType: string,
  axis: 'translateX' | 'translateY',
  offset: number,
  isFadeIn: boolean,
  duration: number,
) {
  const atPlace = { transform: { [axis]: 0 }, attributes: { opacity: 1 } };
  const faded = (distance: number) => ({
    transform: { [axis]: distance },
    attributes: { opacity: 0 },
  });
  return isFadeIn
    ? define(animType, { duration, timing: 'ease-out' }, faded(offset), atPlace)
    : define(animType, { duration, timing: 'ease-in' }, atPlace, faded(-offset));
}

function translate(
  animType: string,
  axis: 'translateX' | 'translateY',
  offset: number,
  isEntering: boolean,
  duration?: number,
) {
  const timing = isEntering ? 'ease-out' : 'ease-in';
  // Unlike in `slide`, the offset is the same for both directions: an element leaves to the side
  // it came from, and its opacity stays.
  const away = { transform: { [axis]: offset } };
  const atPlace = { transform: { [axis]: 0 } };
  const [start, end] = isEntering ? [away, atPlace] : [atPlace, away];
  return define(animType, { duration: duration || 200, timing }, start, end);
}

function turn(animType: string, angle: number, attributes: FrameStyles): AnimationDefinition {
  // `perspective` comes first in each transform because it gives depth only to the functions after
  // it. The box stands in the last frame alone, so the browser animates it from the element's
  // current position and size.
  return {
    playParam: { duration: 500 },
    animSetting: { animType },
    keyframe: [
      { p: '0%', transform: { perspective: 400, rotateY: 0 } },
      { p: '50%', transform: { perspective: 400, rotateY: angle } },
      { p: '100%', transform: { perspective: 400, rotateY: 0 }, attributes },
    ],
  };
}
