/*
 * Makes its child a trigger of the page's shared tooltip, without an element of its own. The clone
 * gets a ref, to find the element, and mouse handlers that tell the singleton when the pointer
 * enters or leaves. An effect sends changed properties on, so an open tooltip stays current.
 */
import {
  Children,
  cloneElement,
  type MouseEvent,
  type ReactElement,
  type Ref,
  useEffect,
  useMemo,
  useRef,
} from 'react';
import { findElement } from './elements.ts';
import type { SharedTooltipProps } from './TooltipSingleton.tsx';
import { useSingleton } from './useSingleton.ts';

interface ChildProps {
  ref?: Ref<unknown>;
  onMouseEnter?: (event: MouseEvent) => void;
  onMouseLeave?: (event: MouseEvent) => void;
}

export interface TooltipProps extends Omit<SharedTooltipProps, 'triggerNode'> {
  /** Exactly one element, which takes a reference and the handlers of the mouse. */
  children: ReactElement;
}

/** Explains its child while the pointer is on it. All tooltips of a page share one layer. */
export function Tooltip({
  title,
  placement,
  zIndex,
  disabled,
  overlayClassName,
  overlayStyle,
  getContainer,
  children,
}: TooltipProps) {
  // Throws unless there is exactly one element.
  const child = Children.only(children) as ReactElement<ChildProps>;
  const singleton = useSingleton();
  const node = useRef<unknown>(null);
  // Keeps its identity until a property changes, so the effect below doesn't run on every render.
  const props = useMemo(
    () => ({
      title,
      placement,
      zIndex,
      disabled: Boolean(disabled),
      overlayClassName,
      overlayStyle,
      getContainer,
    }),
    [title, placement, zIndex, disabled, overlayClassName, overlayStyle, getContainer],
  );

  useEffect(() => {
    // Losing the title also removes the handlers, so the tooltip has to be closed from here.
    if (props.title) singleton.update(props);
    else singleton.leave();
  }, [singleton, props]);

  const { ref, onMouseEnter, onMouseLeave } = child.props;
  // A new function on each render would make React detach and attach the ref each time.
  const attach = useMemo(
    () => (handle: unknown) => {
      node.current = handle;
      if (typeof ref === 'function') return ref(handle);
      if (ref) ref.current = handle;
    },
    [ref],
  );

  if (!title) return child;
  return cloneElement(child, {
    ref: attach,
    onMouseEnter(event) {
      // The child's own handler still runs, and runs first.
      onMouseEnter?.(event);
      singleton.enter({ ...props, triggerNode: findElement(node.current) });
    },
    onMouseLeave(event) {
      onMouseLeave?.(event);
      singleton.leave();
    },
  });
}
