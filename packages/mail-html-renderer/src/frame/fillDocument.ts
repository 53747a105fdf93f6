import { removeViewportHeightDeclarations } from '../prepare/viewportHeight.ts';

/**
 * Standards mode, except that images in table cells get no gap below them: sliced newsletters rely
 * on that.
 */
export const doctype =
  '<!DOCTYPE html PUBLIC "-//W3C//DTD XHTML 1.0 Transitional//EN" "http://www.w3.org/TR/xhtml1/DTD/xhtml1-transitional.dtd">';

/** Moves the nodes over rather than serialising them: parsing again could undo the sanitising. */
export function fillDocument(target: Document, source: Document, baseStyles: string): void {
  const root = target.importNode(source.documentElement);
  const head = target.createElement('head');
  const body = target.importNode(source.body);
  const styles = target.createElement('style');
  styles.textContent = baseStyles;
  head.append(styles, ...source.head.querySelectorAll('style'));
  while (source.body.firstChild) body.append(source.body.firstChild);
  root.append(head, body);
  target.documentElement.replaceWith(root);
  for (const sheet of target.styleSheets) removeViewportHeightDeclarations(sheet.cssRules);
}
