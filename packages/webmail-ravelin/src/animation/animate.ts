import { Deferred } from '../deferred/Deferred.ts';
import { show } from '../dom/styles.ts';
import { env } from '../env/env.ts';
import { type AnimationDefinition, toNativeFrames } from './definition.ts';

const defaultDurationMs = 300;

const runningAnimations = new Set<Deferred>();
const runningByElement = new WeakMap<HTMLElement, Deferred<HTMLElement>>();

/**
 * Resolves when all elements have finished, and reports each one as progress. Afterwards the
 * elements have their own styles again. An infinite animation runs until its deferred is resolved
 * or cancelled. Without anything to animate, and for users who want no motion, it resolves at once.
 */
export function animate(
  targets: HTMLElement | HTMLElement[] | null | undefined,
  definition?: AnimationDefinition | null,
): Deferred {
  const elements = [targets ?? []].flat();
  const isAnimated = env.Support.Animation && !matchMedia('(prefers-reduced-motion)').matches;
  if (!isAnimated || elements.length === 0 || !definition?.keyframe.length) {
    return Deferred.createResolvedDeferred();
  }

  const ends = elements.map((element, index) => play(element, index, definition));
  const result = new Deferred();
  runningAnimations.add(result);
  result.always(() => {
    runningAnimations.delete(result);
    for (const [index, element] of elements.entries()) ends[index]?.resolve(element);
  });
  Deferred.all(ends).then(
    () => void result.resolve(),
    (error) => void result.reject(error),
    (element) => void result.progress(element),
  );
  return result;
}

export function isRunning(): boolean {
  return runningAnimations.size > 0;
}

function play(
  element: HTMLElement,
  index: number,
  definition: AnimationDefinition,
): Deferred<HTMLElement> {
  runningByElement.get(element)?.resolve(element);

  const { duration = defaultDurationMs, iteration = 1, direction, fill } = definition.playParam;
  const delay = (definition.playParam.delay ?? 0) + (definition.animSetting.domino ?? 0) * index;
  const iterations = iteration === 'infinite' ? Number.POSITIVE_INFINITY : iteration;
  show(element);
  const native = element.animate(toNativeFrames(definition), {
    duration,
    delay,
    iterations,
    direction,
    // The last frame stays until the timer below, or the element would flash.
    fill: fill ?? 'forwards',
  });

  const end = new Deferred<HTMLElement>();
  runningByElement.set(element, end);
  // The browser's own event would not come while the window is hidden.
  const timer =
    iteration === 'infinite'
      ? undefined
      : setTimeout(() => end.resolve(element), delay + duration * iterations);
  end.always(() => {
    clearTimeout(timer);
    native.cancel();
    if (runningByElement.get(element) === end) runningByElement.delete(element);
  });
  return end;
}
