/** The class by which the mail service marks the elements that have a background image. */
const backgroundImageClass = '__tervix_node_has_bgimage';

/**
 * Rewrites the images of a mail body before anything of it loads: the actions change the elements
 * of an inert template, whose content comes back as HTML.
 */
export function preProcessMailBodyHtml(request: {
  html: string;
  /** Called for every image. */
  processImage?: (image: HTMLImageElement) => void;
  /** Called with the address of every marked element's inline background image. */
  processBackgroundImage?: (element: StyledElement, url: string) => void;
}): string {
  const { html, processImage, processBackgroundImage } = request;
  const template = document.createElement('template');
  template.innerHTML = html;

  if (processImage) {
    for (const image of template.content.querySelectorAll('img')) processImage(image);
  }
  if (processBackgroundImage) {
    for (const element of template.content.querySelectorAll(`.${backgroundImageClass}`)) {
      if (!hasInlineStyle(element)) continue;
      const url = firstUrlOf(element.style.backgroundImage);
      if (url !== undefined) processBackgroundImage(element, url);
    }
  }
  return template.innerHTML;
}

/** Resolves the relative image URLs of a mail against the service's URL. */
export function preProcessMailRelativeImage(request: {
  mailBody: string;
  absoluteUrlPrefix: string;
}): string {
  const { mailBody, absoluteUrlPrefix } = request;
  return preProcessMailBodyHtml({
    html: mailBody,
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
  return preProcessMailBodyHtml({
    html: request.html,
    processImage(image) {
      const contentId = (image.getAttribute('src') ?? '').replace(/^cid:/, '');
      const url = request.cidToUrlMap.get(contentId);
      if (contentId && url) image.setAttribute('src', url);
    },
  });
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
