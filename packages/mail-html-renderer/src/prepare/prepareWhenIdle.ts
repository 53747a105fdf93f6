import { isTooComplexToRender } from 'corvane-utils';
import { markBodyAsShown } from 'corvane-utils/dom';
import { type BodySourceOptions, prepareBody } from './prepareBody.ts';

/** A longer body would hold up the page. */
const maxLength = 50_000;

/**
 * Prepares a short body as soon as the page is idle. Returns a function that stops that and returns
 * the document, once, if it is ready.
 */
export function prepareWhenIdle(
  html: string,
  options: BodySourceOptions,
): () => Document | undefined {
  if (html.length > maxLength) return () => undefined;
  let prepared: Document | undefined;
  const idleCallback = requestIdleCallback(() => {
    if (isTooComplexToRender(html)) return;
    // If the page froze here, it would freeze again after each restart.
    const unmark = markBodyAsShown(html);
    prepared = prepareBody(html, options);
    unmark();
  });
  return () => {
    cancelIdleCallback(idleCallback);
    const taken = prepared;
    prepared = undefined;
    return taken;
  };
}
