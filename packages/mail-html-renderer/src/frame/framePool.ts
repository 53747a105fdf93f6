import { doctype } from './fillDocument.ts';
import { addPageFont } from './pageFont.ts';

export interface BodyFrame {
  element: HTMLIFrameElement;
  bodyDocument: Document;
  view: Window;
  policy: string;
}

export interface FrameOptions {
  hostImageProtocols?: readonly string[];
  blockRemoteContent?: boolean;
}

type MovingParent = ParentNode & { moveBefore?: (node: Node, child: null) => void };

let spare: BodyFrame | undefined;
let parking: MovingParent | undefined;

function buildPolicy(imageProtocols: readonly string[], blockRemoteContent: boolean): string {
  const sources = ['data:', ...(blockRemoteContent ? [] : ['http:', 'https:'])].join(' ');
  return [
    "default-src 'none'",
    "style-src 'unsafe-inline'",
    `img-src ${sources} blob: ${imageProtocols.join(' ')}`,
    `font-src ${sources}`,
    `media-src ${sources}`,
    "form-action 'none'",
  ].join('; ');
}

/** Puts an empty sandboxed frame into `host`. The frame of the last mail is reused if possible. */
export function acquireFrame(
  host: MovingParent & Element,
  options: FrameOptions,
): BodyFrame | undefined {
  const policy = buildPolicy(options.hostImageProtocols ?? [], options.blockRemoteContent ?? false);
  if (spare?.policy === policy && spare.element.isConnected && host.isConnected) {
    const frame = spare;
    spare = undefined;
    host.moveBefore?.(frame.element, null);
    return frame;
  }

  const element = document.createElement('iframe');
  // Same origin lets the page fill and observe the frame. Nothing in it can run, submit or pop up.
  element.sandbox.value = 'allow-same-origin';
  // With the light scheme the frame is transparent, and a mail's own dark styles stay off.
  element.style.cssText =
    'display: block; width: 100%; height: 100%; border: 0; color-scheme: light';
  host.append(element);
  const { contentDocument: bodyDocument, contentWindow: view } = element;
  if (!bodyDocument || !view) {
    element.remove();
    return undefined;
  }
  bodyDocument.open();
  // Both stay in force after their elements are removed.
  bodyDocument.write(
    `${doctype}<meta http-equiv="Content-Security-Policy" content="${policy}"><meta name="referrer" content="no-referrer">`,
  );
  bodyDocument.close();
  void addPageFont(bodyDocument);
  return { element, bodyDocument, view, policy };
}

/** Empties the frame and keeps it for the next mail. */
export function releaseFrame(frame: BodyFrame): void {
  const { element, bodyDocument } = frame;
  parking ??= createParking();
  // Only `moveBefore` moves a frame without unloading its document.
  if (!parking.moveBefore || !element.isConnected || element.contentDocument !== bodyDocument) {
    element.remove();
    return;
  }
  if (document.activeElement === element) element.blur();
  spare?.element.remove();
  bodyDocument.head.replaceChildren();
  bodyDocument.body.replaceChildren();
  parking.moveBefore(element, null);
  spare = frame;
}

function createParking(): ShadowRoot {
  const holder = document.createElement('div');
  holder.hidden = true;
  document.body.append(holder);
  return holder.attachShadow({ mode: 'closed' });
}
