/*
 * Connects React components to observable state. Both hooks hand their subject to `useSelected`,
 * which renders again when the selected part differs by `isEqual`, a shallow comparison unless
 * another is given.
 */
import { useCallback, useRef, useSyncExternalStore } from 'react';
import type { Node, Subject } from '../model/index.ts';
import type { NodeState } from './NodeStateMachine.ts';
import type { EngineController } from './Plugin.ts';
import { type ControllerState, isShallowEqual, type StateMachine } from './StateMachine.ts';

/** Selects from a controller's store and renders again when the selected part changes. */
export function useStore<Part>(
  { subject }: StateMachine,
  selector: (state: ControllerState) => Part,
  isEqual?: (a: Part, b: Part) => boolean,
): Part {
  return useSelected(subject, selector, isEqual);
}

function useSelected<State extends object, Part>(
  subject: Subject<State>,
  selector: (state: State) => Part,
  isEqual: (a: Part, b: Part) => boolean = isShallowEqual,
): Part {
  const selected = useRef<{ part: Part } | undefined>(undefined);
  const getPart = () => {
    // React compares snapshots by identity, so a selector that builds a new object each time would
    // render without end. The earlier part is returned for as long as the new one equals it.
    const part = selector(subject.data);
    if (!selected.current || !isEqual(selected.current.part, part)) selected.current = { part };
    return selected.current.part;
  };
  // React subscribes anew when this function changes, so it is kept until the subject does. It
  // listens to the whole state; `getPart` decides whether the change matters.
  const subscribe = useCallback(
    (notify: () => void) => subject.subscribe((state) => state, notify),
    [subject],
  );
  return useSyncExternalStore(subscribe, getPart, getPart);
}

/** The same for the state of a single node. */
export function useNodeStore<Part>(
  { nodeStateMachine }: Pick<EngineController, 'nodeStateMachine'>,
  node: Node,
  selector: (state: NodeState) => Part,
  isEqual?: (a: Part, b: Part) => boolean,
): Part {
  return useSelected(nodeStateMachine.getNodeStore(node), selector, isEqual);
}
