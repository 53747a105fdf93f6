import { Deferred, type RejectReason } from '../deferred/Deferred.ts';

declare global {
  interface HTMLImageElement {
    /** The image could not be loaded. */
    ravelinerror?: 1;
    /** Nobody has to wait for the image any more. */
    ravelincomplete?: 1;
  }
}

const defaultTimeoutMs = 30_000;
const maxPreviewBytes = 10 * 1024 * 1024;
const waits = new WeakMap<HTMLImageElement, Deferred>();

/**
 * Resolves when the image is loaded, and also when it failed. Rejects with `TIMEOUT_REJECT` if it
 * takes too long, and at once for a placeholder named `blank.gif`.
 */
function waitForComplete(image: HTMLImageElement, timeoutMs = defaultTimeoutMs): Deferred {
  if (image.src.endsWith('blank.gif')) return Deferred.createRejectedDeferred();
  const running = waits.get(image);
  if (running) return running;

  const wait = new Deferred();
  const finish = () => wait.resolve();
  const fail = () => {
    image.ravelinerror = 1;
    wait.resolve();
  };
  const timer = setTimeout(() => {
    const reason: RejectReason = { reason: 'TIMEOUT_REJECT' };
    wait.cancel(reason);
  }, timeoutMs);
  waits.set(image, wait);
  image.addEventListener('load', finish);
  image.addEventListener('error', fail);
  wait.always(() => {
    clearTimeout(timer);
    waits.delete(image);
    image.removeEventListener('load', finish);
    image.removeEventListener('error', fail);
    image.ravelincomplete = 1;
  });
  if (image.complete) wait.resolve();
  return wait;
}

/** A data URL to preview an image file. Rejects large files with `IMAGE_SIZE_LIMIT_REJECT`. */
function localLoad(_fileName: string, fileSize: number, file: Blob): Deferred<string> {
  if (fileSize > maxPreviewBytes) {
    const reason: RejectReason = { reason: 'IMAGE_SIZE_LIMIT_REJECT' };
    return Deferred.createRejectedDeferred(reason);
  }
  const url = new Deferred<string>();
  const reader = new FileReader();
  reader.onload = () => url.resolve(String(reader.result));
  reader.onerror = () => url.reject(reader.error);
  reader.readAsDataURL(file);
  return url;
}

/** Requests the image. Nobody learns whether it arrived. */
function networkLoad(address: string): void {
  new Image().src = address;
}

export const imageLoader = { waitForComplete, localLoad, networkLoad };
