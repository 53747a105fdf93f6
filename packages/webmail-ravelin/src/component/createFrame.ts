import { type IframeValues, iframeTpl } from '../templates/frames.ts';

/**
 * A frame for content that is not ours: the page can read and edit its document, but no script in
 * it runs. A frame has to have its sandbox before it is inserted, so insert it as it is returned.
 */
export function createFrame(values?: IframeValues): HTMLIFrameElement {
  const template = document.createElement('template');
  template.innerHTML = iframeTpl(values);
  const frame = template.content.firstElementChild as HTMLIFrameElement;
  frame.setAttribute('sandbox', 'allow-same-origin');
  return frame;
}
