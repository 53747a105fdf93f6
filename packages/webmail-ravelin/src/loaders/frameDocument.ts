/*
 * Waits for parts of a frame that may not exist yet, by polling.
 */
import { Deferred } from '../deferred/Deferred.ts';

const pollMs = 20;

/** Resolves with the frame's document as soon as there is one. */
export function getIframeDoc(iframe: HTMLIFrameElement): Deferred<Document> {
  return waitFor(() => iframe.contentWindow?.document);
}

export function getIframeBody(iframe: HTMLIFrameElement): Deferred<HTMLElement> {
  return waitFor(() => iframe.contentWindow?.document?.body);
}

/**
 * Looks at once, so a value that is already there resolves the Deferred before it is returned.
 * Otherwise it looks again every 20 ms until there is a value or the caller cancels.
 */
function waitFor<Value>(getValue: () => Value | null | undefined): Deferred<Value> {
  let timer: ReturnType<typeof setTimeout>;
  const waiting = new Deferred<Value>({ cfg_canceler: () => clearTimeout(timer) });
  const look = () => {
    const value = getValue();
    if (value) waiting.resolve(value);
    else timer = setTimeout(look, pollMs);
  };
  look();
  return waiting;
}
