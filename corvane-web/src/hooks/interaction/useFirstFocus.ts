import { type RefObject, useLayoutEffect, useRef } from 'react';
import { isFocusFree } from '#web/utils/isFocusFree.ts';
import { isJustAskedFor, isTextField } from '#web/utils/userInput.ts';

/** On a slow computer or connection, a form can open that long after the click. */
const longestWaitMs = 15_000;

/** Whether nothing has the focus but a tab or dialog that holds it for this element. */
function isExpected(element: object | null): boolean {
  const node = element && 'nativeElement' in element ? element.nativeElement : element;
  return node instanceof Node && (document.activeElement?.contains(node) ?? false);
}

/**
 * For what takes the focus when it shows, in place of `autoFocus`: a request can delay it, and the user
 * may be typing elsewhere by then.
 */
export function useFirstFocus<Element extends { focus(): void }>(
  isWanted = true,
): RefObject<Element | null> {
  const element = useRef<Element>(null);
  useLayoutEffect(() => {
    const waitMs = isTextField(document.activeElement) ? undefined : longestWaitMs;
    if (isWanted && (isFocusFree() || isExpected(element.current) || isJustAskedFor(waitMs)))
      element.current?.focus();
  }, [isWanted]);
  return element;
}
