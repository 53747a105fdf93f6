import { useRef, useSyncExternalStore } from 'react';
import { type ControllerState, isShallowEqual, type StateMachine } from './StateMachine.ts';

/** Selects from a controller's store and renders again when the selected part changes. */
export function useStore<Part>(
  store: Pick<StateMachine, 'getState' | 'subscribe'>,
  selector: (state: ControllerState) => Part,
  isEqual: (a: Part, b: Part) => boolean = isShallowEqual,
): Part {
  const selected = useRef<{ part: Part } | undefined>(undefined);
  const getPart = () => {
    const part = selector(store.getState());
    if (!selected.current || !isEqual(selected.current.part, part)) selected.current = { part };
    return selected.current.part;
  };
  return useSyncExternalStore(
    (notify) => store.subscribe((state) => state, notify, { equalityFn: Object.is }),
    getPart,
    getPart,
  );
}
