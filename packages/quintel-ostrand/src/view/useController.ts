import { useEffect, useLayoutEffect, useMemo, useReducer, useRef } from 'react';
import { debounce, type EngineController } from '../engine/index.ts';
import type { Value } from '../model/index.ts';
import { useControllerContext } from './controllerContext.ts';
import { useHots } from './hooks/useHots.ts';

export interface UseControllerOptions {
  /** How long typing may pause, in milliseconds, before the component shows it while it is held. */
  maxPending?: number;
}

/** What a component has read of the value while it rendered. */
interface Consumption {
  isRendering: boolean;
  value: Value | null;
}

export type ObservedController = EngineController & { readonly raw: EngineController };

function observe(controller: EngineController, consumption: Consumption): ObservedController {
  // Methods work on the controller itself, which has private fields.
  const methods = new Map<PropertyKey, unknown>();
  return new Proxy(controller, {
    get(target, name) {
      if (name === 'raw') return target;
      const property: unknown = Reflect.get(target, name, target);
      if (name === 'value' && consumption.isRendering) consumption.value = target.value;
      if (typeof property !== 'function') return property;
      if (!methods.has(name)) {
        methods.set(name, (...args: unknown[]) =>
          (Reflect.get(target, name, target) as (...args: unknown[]) => unknown).apply(
            target,
            args,
          ),
        );
      }
      return methods.get(name);
    },
    set: (target, name, property) => Reflect.set(target, name, property, target),
  }) as ObservedController;
}

/** The controller. The component renders again when the value that it has read has changed. */
export function useController({
  maxPending = Number.POSITIVE_INFINITY,
}: UseControllerOptions = {}): ObservedController {
  const { controller, subject } = useControllerContext();
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  const { current: consumption } = useRef<Consumption>({ isRendering: true, value: null });
  consumption.isRendering = true;
  useLayoutEffect(() => {
    consumption.isRendering = false;
  });
  useLayoutEffect(() => {
    const update = () => {
      if (consumption.value && consumption.value !== controller.value) rerender();
    };
    const unsubscribe = subject.listen(update);
    // It may have changed between rendering and now.
    update();
    return unsubscribe;
  }, [consumption, controller, subject]);
  const update = useMemo(() => debounce(rerender, maxPending), [maxPending]);
  useEffect(() => () => update.cancel(), [update]);
  useHots(controller, update, undefined, !Number.isFinite(maxPending));
  return useMemo(() => observe(controller, consumption), [controller, consumption]);
}
