import { isTooComplexToRender } from '../../mailText/index.ts';
import { parseMailHtml } from './inertHtmlDocument.ts';

/** The class by which the mail service marks the elements that have a background image. */
const backgroundImageClass = '__tervix_node_has_bgimage';

interface ImageProcessors {
  /** Called for every image. */
  processImage?: (image: HTMLImageElement) => void;
  /** Called with the URL of every marked element's inline background image. */
  processBackgroundImage?: (element: StyledElement, url: string) => void;
}

/** Rewrites the images of a mail body before anything of it loads. */
export function preProcessMailBodyHtml(request: { html: string } & ImageProcessors): string {
  const { root, serialize } = parseMailHtml(request.html);
  processImagesIn(root, request);
  return serialize();
}

function processImagesIn(root: ParentNode, processors: ImageProcessors): void {
  const { processImage, processBackgroundImage } = processors;
  if (processImage) {
    for (const image of root.querySelectorAll('img')) processImage(image);
  }
  if (processBackgroundImage) {
    for (const element of root.querySelectorAll(`.${backgroundImageClass}`)) {
      if (!hasInlineStyle(element)) continue;
      const url = firstUrlOf(element.style.backgroundImage);
      if (url !== undefined) processBackgroundImage(element, url);
    }
  }
}

/** Resolves the relative image URLs of a mail against the service's URL. */
export function preProcessMailRelativeImage(request: {
  mailBody: string;
  absoluteUrlPrefix: string;
}): string {
  const { root, serialize } = parseMailHtml(request.mailBody);
  resolveRelativeImagesIn(root, request.absoluteUrlPrefix);
  return serialize();
}

/** The same for a mail that is already parsed. */
export function resolveRelativeImagesIn(root: ParentNode, absoluteUrlPrefix: string): void {
  processImagesIn(root, {
    processImage(image) {
      const url = resolveRootRelative(image.getAttribute('src') ?? '', absoluteUrlPrefix);
      if (url) image.setAttribute('src', url);
    },
    processBackgroundImage(element, address) {
      const url = resolveRootRelative(address, absoluteUrlPrefix);
      if (url) element.style.backgroundImage = `url("${CSS.escape(url)}")`;
    },
  });
}

/** Shows the images that a mail brings along itself, each at the URL that its id maps to. */
export function replaceCidWithUrlInHtml(request: {
  html: string;
  cidToUrlMap: ReadonlyMap<string, string>;
}): string {
  // Such a mail is shown and quoted as text.
  if (isTooComplexToRender(request.html)) return request.html;
  const findUrl = (source: string | null) =>
    request.cidToUrlMap.get(/^cid:(.+)/.exec(source ?? '')?.[1] ?? '');
  const resolveStyles = (css: string) =>
    css.replace(/cid:[^\s"'()]+/g, (source) => findUrl(source) || source);

  const { root, serialize } = parseMailHtml(request.html);
  processImagesIn(root, {
    processImage(image) {
      const url = findUrl(image.getAttribute('src'));
      if (url) image.setAttribute('src', url);
    },
  });
  for (const element of root.querySelectorAll<HTMLElement>('[background^="cid:"]')) {
    const url = findUrl(element.getAttribute('background'));
    if (!url) continue;
    element.removeAttribute('background');
    element.style.backgroundImage = `url("${url}")`;
  }
  for (const element of root.querySelectorAll('[style*="cid:"]')) {
    element.setAttribute('style', resolveStyles(element.getAttribute('style') ?? ''));
  }
  for (const sheet of root.querySelectorAll('style')) {
    if (sheet.textContent.includes('cid:')) sheet.textContent = resolveStyles(sheet.textContent);
  }
  return serialize();
}

type StyledElement = Element & ElementCSSInlineStyle;

const hasInlineStyle = (element: Element): element is StyledElement => 'style' in element;

/** Where a "url(" leads to nothing, the text up to the next quote is skipped, not tried again. */
function firstUrlOf(backgroundImage: string): string | undefined {
  const attempts = backgroundImage.matchAll(/url\((?:["']?([^"']+)["']?\)|[^"']*)/g);
  return attempts.find(([, url]) => url !== undefined)?.[1];
}

/** An address that no URL can be made of stays in the mail as it is. */
function resolveRootRelative(address: string, absoluteUrlPrefix: string): string | undefined {
  if (!/^\/(?!\/)/.test(address)) return undefined;
  return URL.parse(address, new URL(absoluteUrlPrefix))?.href;
}
