/*
 * Wraps a div so that it takes the DOM focus when `isFocused` turns true on an enabled item,
 * before the browser paints.
 */
import { type ComponentProps, useLayoutEffect, useRef } from 'react';

export interface FocusableItemContainerProps extends ComponentProps<'div'> {
  isFocused: boolean;
  disabled: boolean;
}

/** Holds one tag, and the keyboard focus while the field says so. */
export function FocusableItemContainer({
  isFocused,
  disabled,
  ...others
}: FocusableItemContainerProps) {
  const container = useRef<HTMLDivElement>(null);
  const takesFocus = isFocused && !disabled;
  useLayoutEffect(() => {
    const element = container.current;
    // Focus that is already inside, as on a nested control, stays where it is.
    if (takesFocus && !element?.contains(document.activeElement)) element?.focus();
  }, [takesFocus]);

  return <div {...others} ref={container} tabIndex={disabled ? -1 : 0} />;
}
