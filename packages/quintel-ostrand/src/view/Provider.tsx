import { type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { Controller, type ControllerOptions } from '../engine/index.ts';
import type { Value } from '../model/index.ts';
import { createHighPriorityCorePlugin } from './clipboard/clipboardHooks.ts';
import { ChangeNotifier, ControllerContext } from './controllerContext.ts';
import { createCorePlugin } from './core/createCorePlugin.tsx';

export interface ProviderProps extends ControllerOptions {
  /** A value that didn't come from this editor replaces its content and clears its history. */
  value: Value;
  /** Gets the controller once it exists. */
  controllerRef?: (controller: Controller) => void;
  children?: ReactNode;
}

function createController({ children: _, controllerRef: __, ...options }: ProviderProps) {
  const subject = new ChangeNotifier();
  const plugins = [createHighPriorityCorePlugin(), ...(options.plugins ?? []), createCorePlugin()];
  const controller = new Controller({ ...options, plugins });
  let shown = controller.value;
  subject.subscribe(() => {
    shown = controller.value;
  });
  controller.unsubs.push(
    // Selecting the value would mean to hear of each step that led to it.
    controller.subscribe(
      (data) => data,
      () => {
        if (controller.value !== shown) subject.schedule();
      },
    ),
  );
  return { controller, subject };
}

/**
 * Owns an editor for everything that is rendered inside. Its plug-ins and the way it holds typing are
 * those of the first render.
 */
export function Provider(props: ProviderProps) {
  const { value, readOnly = false, children } = props;
  const [{ controller, subject }] = useState(() => createController(props));

  // Components inside read these while they render.
  controller.readOnly = readOnly;
  controller.canCopy = props.canCopy ?? true;
  controller.showCaret = props.showCaret ?? {};
  controller.getHotkeys = props.getHotkeys ?? (() => []);

  const latest = useRef(props);
  useLayoutEffect(() => {
    latest.current = props;
    controller.onPending = props.onPending;
    controller.onBusyStateChange = props.onBusyStateChange;
  });

  const isMounted = useRef(false);
  useLayoutEffect(() => {
    isMounted.current = true;
    controller.onChange = (change, abort) => {
      latest.current.onChange?.(change, abort);
      // Blocks that rendered by themselves join the others again.
      subject.schedule();
    };
    latest.current.controllerRef?.(controller);
    return () => {
      isMounted.current = false;
      // The last letters are not lost when the editor closes.
      if (controller.operationWithValues.length > 0) controller.flush();
      // In development, React mounts everything a second time at once.
      queueMicrotask(() => {
        if (!isMounted.current) controller.destroy();
      });
    };
  }, [controller, subject]);

  const followed = useRef(value);
  useLayoutEffect(() => {
    if (followed.current === value) return;
    followed.current = value;
    controller.followValue(value);
  }, [controller, value]);

  const context = useMemo(
    () => ({ controller, subject, readOnly }),
    [controller, subject, readOnly],
  );
  return <ControllerContext value={context}>{children}</ControllerContext>;
}
