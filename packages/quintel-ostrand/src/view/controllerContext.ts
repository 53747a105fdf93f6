import { createContext, useContext, useLayoutEffect, useReducer, useRef } from 'react';
import { flushSync } from 'react-dom';
import type { EngineController } from '../engine/index.ts';
import { EventSubject, type Value } from '../model/index.ts';

/** Emits after the controller's value has changed, once for all changes of a turn. */
export class ChangeNotifier extends EventSubject<null> {
  /** Another number for each change. */
  version = 0;
  #isScheduled = false;

  /** For React: returns a function that unsubscribes. */
  readonly listen = (listener: () => void): (() => void) => {
    const subscription = this.subscribe(listener);
    return () => subscription.unsubscribe();
  };

  schedule(): void {
    if (this.#isScheduled) return;
    this.#isScheduled = true;
    queueMicrotask(() => {
      this.#isScheduled = false;
      this.version += 1;
      // What was typed is in the page before the next key, and in the same frame.
      flushSync(() => this.next(null));
    });
  }
}

export interface ControllerContextValue {
  controller: EngineController;
  subject: ChangeNotifier;
  readOnly: boolean;
}

export const ControllerContext = createContext<ControllerContextValue | null>(null);

export function useControllerContext(): ControllerContextValue {
  const context = useContext(ControllerContext);
  if (!context) {
    throw new Error(
      "The `useController` hook must be used inside the <Ostrand.Provider> component's context.",
    );
  }
  return context;
}

/** The controller, for components that don't render its value. */
export function useControllerStatic(): EngineController {
  return useControllerContext().controller;
}

/**
 * Selects a part of the value, and renders the component again when that part has changed. React's
 * own hook for outside state does more after each change than it takes to show a letter.
 */
export function useValuePart<Part>(select: (value: Value, version: number) => Part): Part {
  const { controller, subject } = useControllerContext();
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  const part = select(controller.value, subject.version);
  const latest = useRef({ select, part });
  latest.current = { select, part };
  useLayoutEffect(() => {
    const update = () => {
      const { current } = latest;
      if (current.select(controller.value, subject.version) !== current.part) rerender();
    };
    // It may have changed between rendering and now.
    update();
    return subject.listen(update);
  }, [controller, subject]);
  return part;
}

/** Renders the component again after every change. */
export function useEveryChange(): void {
  useValuePart((_, version) => version);
}
