import { resolveEditorAttachmentUrl } from 'corvane-core-sdk';
import { transformSourceSetUrls } from 'corvane-utils';
import { parseInertHtml } from 'corvane-utils/dom';
import { addEditorAccount, removeEditorAccount } from '#common/editorAccountField.ts';

type TransformSrc = (src: string) => string;
type OnImageChanged = (image: HTMLImageElement) => void;

/** Maps attachment images between the stored, root-relative URL and one that the page can load. */
export interface ImageSrcTransformer {
  toDisplaySrc: TransformSrc;
  toExportSrc: TransformSrc;
}

const documentMarkup = /<!doctype\b|<(?:html|head|body)[\s/>]/i;
const documentStart = /^(?:\s|<!--(?:(?!-->)[\s\S])*-->)*<(?:html|head|body)[\s/>]/i;

const withoutOrigin = (url: URL) => url.pathname + url.search + url.hash;

/** For a page in a browser. Undefined when the page is served from the account's own origin. */
export function createAccountImageSrcTransformer(apiUrl: string): ImageSrcTransformer | undefined {
  const { origin } = new URL(apiUrl);
  if (origin !== 'null' && origin === new URL(document.baseURI).origin) return undefined;
  return {
    toDisplaySrc: (src) =>
      (src.startsWith('/') && resolveEditorAttachmentUrl(src, origin)?.href) || src,
    toExportSrc(src) {
      const url = /^https?:\/\//i.test(src) && resolveEditorAttachmentUrl(src, origin);
      return url ? withoutOrigin(url) : src;
    },
  };
}

/** Display URLs name the account, so that the main process can add its token to the request. */
export function createDesktopEditorImageTransformer(
  apiUrl: string,
  accountId: string,
): ImageSrcTransformer {
  const { origin } = new URL(apiUrl);
  const resolve = (src: string) => {
    const url = resolveEditorAttachmentUrl(src, origin);
    if (url) removeEditorAccount(url);
    return url;
  };
  return {
    toDisplaySrc(src) {
      const url = resolve(src);
      if (!url) return src;
      addEditorAccount(url, accountId);
      return url.href;
    },
    toExportSrc(src) {
      const url = resolve(src);
      return url ? withoutOrigin(url) : src;
    },
  };
}

/** Rewrites every `src` and `srcset` of an image. Returns whether anything changed. */
export function transformImageSources(
  root: ParentNode,
  transform: TransformSrc,
  onImageChanged?: OnImageChanged,
): boolean {
  let isChanged = false;
  const rewrite = (element: Element, name: string, change: TransformSrc) => {
    const value = element.getAttribute(name) ?? '';
    const next = change(value);
    if (next === value) return false;
    element.setAttribute(name, next);
    isChanged = true;
    return true;
  };
  for (const image of root.querySelectorAll<HTMLImageElement>('img[src]')) {
    if (rewrite(image, 'src', transform)) onImageChanged?.(image);
  }
  for (const element of root.querySelectorAll('img[srcset], picture > source[srcset]')) {
    rewrite(element, 'srcset', (value) => transformSourceSetUrls(value, transform));
  }
  return isChanged;
}

function parseIfDocument(html: string): Document | undefined {
  if (!documentMarkup.test(html)) return undefined;
  const doc = parseInertHtml(html);
  const hasAttributes = [doc.documentElement, doc.head, doc.body].some((it) => it.hasAttributes());
  return doc.doctype || hasAttributes || documentStart.test(html) ? doc : undefined;
}

const displayedAttachment = /(?<=\ssrc=")https?:[^"]*\/attachment\/download[^"]*/g;

/** Gives the images of an editor's element their stored URLs, without parsing it again. */
export const exportDisplayedImages = (html: string, toExportSrc: TransformSrc): string =>
  html.replace(displayedAttachment, (src) =>
    toExportSrc(src.replaceAll('&amp;', '&')).replaceAll('&', '&amp;'),
  );

/** Returns the very same string when no image changed. */
export function transformImageSrcInHtml(
  html: string,
  transform: TransformSrc,
  onImageChanged?: OnImageChanged,
): string {
  if (!/<img\b/i.test(html)) return html;
  const doc = parseIfDocument(html);
  if (doc) {
    if (!transformImageSources(doc, transform, onImageChanged)) return html;
    const serializer = new XMLSerializer();
    return [...doc.childNodes]
      .map((node) =>
        node instanceof Element ? node.outerHTML : serializer.serializeToString(node),
      )
      .join('');
  }
  // Parsed as a document, a lone table row would be dropped.
  const template = document.createElement('template');
  template.innerHTML = html;
  return transformImageSources(template.content, transform, onImageChanged)
    ? template.innerHTML
    : html;
}

/** The HTML of a mail with images that the page can load. */
export const toDisplayHtml = (
  html: string,
  { imageSrcTransformer: images }: { imageSrcTransformer?: ImageSrcTransformer },
) => (images ? transformImageSrcInHtml(html, images.toDisplaySrc) : html);
