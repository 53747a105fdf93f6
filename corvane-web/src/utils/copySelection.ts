function isInEditor(target: EventTarget | null): boolean {
  const element = target instanceof Text ? target.parentElement : target;
  return (
    element instanceof HTMLElement &&
    (element.isContentEditable || element.matches('input, textarea'))
  );
}

/**
 * Copies the text of the page that is selected. The browser would add the colors of the theme, which a mail
 * would keep. With `isFormatted`, lists, links and inline styles are copied, too.
 */
export function copySelection(event: ClipboardEvent, isFormatted = false): void {
  const selection = document.getSelection();
  const text = selection?.toString();
  if (!text || event.defaultPrevented || isInEditor(event.target)) return;
  event.preventDefault();
  event.clipboardData?.setData('text/plain', text);
  if (!isFormatted) return;
  const content = document.createElement('div');
  content.append(selection?.getRangeAt(0).cloneContents() ?? '');
  for (const element of content.querySelectorAll('[class]')) element.removeAttribute('class');
  event.clipboardData?.setData('text/html', content.innerHTML);
}

/** Drags only the text, too. Links and pictures that are dragged by themselves have a URL. */
export function dragSelection({ dataTransfer, target }: DragEvent): void {
  if (!dataTransfer || dataTransfer.types.includes('text/uri-list') || isInEditor(target)) return;
  dataTransfer.clearData('text/html');
}
