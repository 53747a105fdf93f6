import {
  mailDocumentProfile,
  type SanitizerProfile,
  sanitizeHtmlInSteps,
  sanitizeHtmlToDocument,
} from 'corvane-html-sanitizer';
import { isTooComplexToRender } from 'corvane-utils';
import { htmlToFallbackText, resolveRelativeImagesIn } from 'corvane-utils/dom';
import { removeContentIdReferences } from './contentIdReferences.ts';
import { removeInlineViewportHeight } from './viewportHeight.ts';

export interface BodySourceOptions {
  /** The service's URL, against which image paths that begin with "/" are resolved. */
  absoluteUrlPrefix?: string;
  /** Protocols of the host, with their colon, from which images may load. */
  hostImageProtocols?: readonly string[];
}

/** What the buttons of system mails and the images of scaled mails carry. */
const serviceAttributes = [
  '_owner',
  '_id',
  '_confidentialcontext',
  '_mailid',
  '_href',
  '__tervix_disable_scale',
];

const withServiceContent = (
  profile: SanitizerProfile,
  { hostImageProtocols = [] }: BodySourceOptions,
): SanitizerProfile => ({
  ...profile,
  extraAttributes: serviceAttributes,
  isAllowedImageSrc: (src) => hostImageProtocols.some((protocol) => src.startsWith(protocol)),
});

function rewriteReferences(element: Element): void {
  removeContentIdReferences(element);
  removeInlineViewportHeight(element);
}

/** Sanitises a mail body and rewrites its references, in an inert document where nothing loads. */
export function prepareBody(
  html: string,
  options: BodySourceOptions,
  profile: SanitizerProfile = mailDocumentProfile,
): Document {
  const source = sanitizeHtmlToDocument(html, withServiceContent(profile, options));
  if (options.absoluteUrlPrefix) resolveRelativeImagesIn(source, options.absoluteUrlPrefix);
  for (const element of source.querySelectorAll('*')) rewriteReferences(element);
  return source;
}

const elementsPerStep = 1000;

/** The same for a large body, in steps of a few milliseconds. */
export function* prepareBodyInSteps(
  html: string,
  options: BodySourceOptions,
): Generator<undefined, Document> {
  const profile = withServiceContent(mailDocumentProfile, options);
  const source = yield* sanitizeHtmlInSteps(html, profile);
  if (options.absoluteUrlPrefix) resolveRelativeImagesIn(source, options.absoluteUrlPrefix);
  for (const [index, element] of source.querySelectorAll('*').entries()) {
    if (index % elementsPerStep === 0) yield;
    rewriteReferences(element);
  }
  return source;
}

/** The same for HTML that goes into a rendered body; it may bring no style sheet. */
export function prepareBodyFragment(html: string, options: BodySourceOptions): (Node | string)[] {
  if (isTooComplexToRender(html)) return [htmlToFallbackText(html)];
  // Inside the body, the parser keeps leading white space.
  return [...prepareBody(`<body>${html}`, options, { svgAndMath: true }).body.childNodes];
}
