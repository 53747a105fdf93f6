import { createContext, useContext, useSyncExternalStore } from 'react';
import type { EngineController } from '../engine/index.ts';
import { EventSubject } from '../model/index.ts';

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
      this.next(null);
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

/** Renders the component again after every change. Returns another number each time. */
export function useEveryChange(): number {
  const { subject } = useControllerContext();
  return useSyncExternalStore(subject.listen, () => subject.version);
}
