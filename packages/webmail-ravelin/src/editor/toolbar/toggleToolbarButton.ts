import * as domUtils from '../../dom/domUtils.ts';
import type { EditorToolbar } from '../types.ts';

/** Shows or hides an entry of the toolbar by its element. */
export function toggleToolbarButton(
  toolbar: Pick<EditorToolbar, 'getItem'>,
  element: HTMLElement,
  isVisible: boolean,
): void {
  const name = element.getAttribute('_id') ?? '';
  if (name === 'separator') {
    if (isVisible) domUtils.show(element);
    else domUtils.hide(element);
    return;
  }
  const item = toolbar.getItem(name);
  if (isVisible) item?.show();
  else item?.hide();
}
