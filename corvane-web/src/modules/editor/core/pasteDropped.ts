import { restoreOwnPictures } from '#web/utils/dragPictures.ts';

/**
 * Puts text that is dropped from elsewhere through the editor's paste, which cleans it. The browser would
 * insert it as it is. Files are left to others.
 */
export function pasteDropped(event: DragEvent, placeCaret: () => void): void {
  const { dataTransfer, target } = event;
  if (!dataTransfer || dataTransfer.types.includes('Files')) return;
  event.preventDefault();
  placeCaret();
  const options = {
    bubbles: true,
    cancelable: true,
    clipboardData: restoreOwnPictures(dataTransfer),
  };
  target?.dispatchEvent(new ClipboardEvent('paste', options));
}
