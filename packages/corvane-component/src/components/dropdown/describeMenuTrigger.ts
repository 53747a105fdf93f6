import {
  type AriaAttributes,
  cloneElement,
  isValidElement,
  type ReactElement,
  type ReactNode,
} from 'react';

/** Lets screen readers hear that a control opens a menu, and whether it is open. */
export function describeMenuTrigger<Trigger extends ReactNode>(
  trigger: Trigger,
  isOpen: boolean,
): Trigger | ReactElement {
  if (!isValidElement<AriaAttributes>(trigger)) return trigger;
  // Other elements have no role that these attributes fit.
  if (typeof trigger.type === 'string' && trigger.type !== 'button') return trigger;
  const { props } = trigger;
  return cloneElement(trigger, {
    'aria-haspopup': props['aria-haspopup'] ?? 'menu',
    'aria-expanded': props['aria-expanded'] ?? isOpen,
  });
}
