import { imageLoader } from '../loaders/imageLoader.ts';

/** Where the editor's first load is counted. Without an endpoint, nothing is sent. */
export const editorLoadBeacon = {
  /** The URL of an image, which ends in `/r.png`. */
  endpoint: '',
  positionTagKey: 'pos',
};

let isAttempted = false;
let uid: string | undefined;

/** Counts that the editor was loaded, once for each page. It tells nothing about the user. */
export function sendEditorLoadBeacon(): void {
  if (isAttempted) return;
  isAttempted = true;
  const key = getLocationPath(window.location.href);
  if (key && editorLoadBeacon.endpoint) imageLoader.networkLoad(buildImageUrl(key));
}

/** The URL without its query and fragment; nothing for pages of developers and testers. */
export function getLocationPath(url: string): string | undefined {
  const { host, port, origin, protocol, pathname } = new URL(url);
  const isCounted =
    host !== '' && port === '' && !/^(localhost|127\.0\.0\.1)$|pre\.|daily\./.test(host);
  const start = origin === 'null' ? `${protocol}//${host}` : origin;
  return isCounted ? `${start}${pathname}` : undefined;
}

export function buildImageUrl(key: string): string {
  const url = new URL(editorLoadBeacon.endpoint);
  const parameters = {
    uid: getUid(),
    userNick: '',
    times: '1',
    _t: String(Date.now()),
    tag: '',
    type: 'custom',
    category: 'count',
    key,
    sampling: '1',
    [editorLoadBeacon.positionTagKey]: 'ravelin.editor.load',
  };
  for (const [name, value] of Object.entries(parameters)) url.searchParams.append(name, value);
  return url.href;
}

function getUid(): string {
  uid ??= crypto.randomUUID();
  return uid;
}
