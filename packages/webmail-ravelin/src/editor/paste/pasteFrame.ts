import {
  editorProfile,
  mailDocumentProfile,
  type SanitizerProfile,
  sanitizeHtmlInSteps,
} from 'corvane-html-sanitizer';
import { Deferred } from '../../deferred/Deferred.ts';
import { forbiddenProtocols } from '../core/contentHelpers.ts';

/** Local pictures pass, so that they can be embedded. */
const pastedDocumentProfile: SanitizerProfile = {
  ...mailDocumentProfile,
  extraAttributes: ['_quote'],
  isAllowedImageSrc: (src) =>
    !!editorProfile.isAllowedImageSrc?.(src) ||
    forbiddenProtocols.some((protocol) => src.toLowerCase().startsWith(protocol)),
};

/** Lays out sanitised HTML in the frame, in place of what that held. Resolves to its body. */
export function writePasteHtmlToIframe(
  iframe: HTMLIFrameElement,
  html: string,
): Deferred<HTMLElement> {
  const steps = writePasteHtmlInSteps(iframe, html);
  let step = steps.next();
  while (!step.done) step = steps.next();
  return Deferred.createResolvedDeferred(step.value);
}

/** The same for a large paste: yields every few milliseconds. */
export function* writePasteHtmlInSteps(
  iframe: HTMLIFrameElement,
  html: string,
): Generator<undefined, HTMLElement> {
  const safe = yield* sanitizeHtmlInSteps(html, pastedDocumentProfile);
  const { contentDocument } = iframe;
  if (!contentDocument) throw new Error('The frame for pasted content has left the page.');
  contentDocument.open();
  contentDocument.write('<!DOCTYPE html><html><body></body></html>');
  contentDocument.close();
  contentDocument.documentElement.replaceWith(contentDocument.adoptNode(safe.documentElement));
  return contentDocument.body;
}
