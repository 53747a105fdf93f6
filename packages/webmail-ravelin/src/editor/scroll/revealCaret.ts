import { isElement } from '../../dom/domUtils.ts';
import type { EditorRange } from '../types.ts';

/** Scrolls to where a change was made, which can be far from what is in view. */
export function revealCaret(range: EditorRange): void {
  const view = range.document.defaultView;
  const { top } = range.getOffset();
  if (!view || (top >= 0 && top < view.innerHeight)) return;
  const { startContainer } = range;
  const element = isElement(startContainer) ? startContainer : startContainer.parentElement;
  element?.scrollIntoView({ block: 'nearest' });
}
