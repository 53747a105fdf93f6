import { type FocusEvent, useEffect, useEffectEvent, useState } from 'react';

/** Menus, popovers and dialogs are rendered into the body, behind the page that they float over. */
const isInPopup = (target: Node, field: Element) =>
  field.closest('body > *')?.compareDocumentPosition(target) === Node.DOCUMENT_POSITION_FOLLOWING;

/**
 * Returns a blur handler that calls back when the user goes on elsewhere. A popup holds the focus only until it
 * closes, and the user may then type on.
 */
export function useFieldExit(onExit: () => void) {
  const [coveredField, setCoveredField] = useState<Element>();
  const exit = useEffectEvent(onExit);

  useEffect(() => {
    if (!coveredField) return;
    const handleFocus = ({ target }: Event) => {
      if (!(target instanceof Node) || isInPopup(target, coveredField)) return;
      setCoveredField(undefined);
      if (target !== coveredField) exit();
    };
    document.addEventListener('focusin', handleFocus);
    return () => document.removeEventListener('focusin', handleFocus);
  }, [coveredField]);

  return ({ target, relatedTarget }: FocusEvent) => {
    if (relatedTarget && isInPopup(relatedTarget, target)) setCoveredField(target);
    else onExit();
  };
}
