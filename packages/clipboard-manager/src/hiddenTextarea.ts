import { IS_IOS, IS_SAFARI } from './environment.ts';

/** Creates an element out of sight whose text can be selected and copied. */
export function createHiddenTextarea(): HTMLElement {
  const element = document.createElement(IS_IOS ? 'div' : 'textarea');
  if (IS_IOS) element.setAttribute('style', '-webkit-user-select: text !important');
  const isRightToLeft = document.documentElement.getAttribute('dir') === 'rtl';
  Object.assign(element.style, {
    // iOS zooms in on smaller text.
    fontSize: '12pt',
    border: '0',
    padding: '0',
    margin: '0',
    position: 'absolute',
    [isRightToLeft ? 'right' : 'left']: '-9999px',
    top: `${window.scrollY}px`,
  });
  return element;
}

function selectContents(element: Element): string {
  const selection = window.getSelection();
  const range = document.createRange();
  range.selectNodeContents(element);
  selection?.removeAllRanges();
  selection?.addRange(range);
  return selection?.toString() ?? '';
}

/** Selects the text of an element and returns it. */
export function select(element: HTMLElement): string {
  if (IS_IOS || element instanceof HTMLDivElement) {
    // Without content, there would be no copy event.
    if (element.innerHTML === '') element.innerHTML = '<div>123</div>';
    selectContents(element);
    return '';
  }
  if (element instanceof HTMLSelectElement) {
    element.focus();
    return element.value;
  }
  if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) {
    // A keyboard on the screen stays closed.
    const isReadOnly = element.hasAttribute('readonly');
    if (!isReadOnly) element.setAttribute('readonly', '');
    if (IS_SAFARI && element.value === '') element.value = ' ';
    element.select();
    element.setSelectionRange(0, element.value.length);
    if (!isReadOnly) element.removeAttribute('readonly');
    return element.value;
  }
  if (element.hasAttribute('contenteditable')) element.focus();
  return selectContents(element);
}
