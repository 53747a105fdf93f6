import { isOnPhoto, markPhotos } from './backdrops.ts';
import {
  COLOR_SCHEME,
  isOnlyLight,
  readComputedScheme,
  readInlineScheme,
  writeInlineScheme,
} from './colors.ts';
import { applyLightMailShell } from './lightShell.ts';
import { backdropAttribute, inversionAttribute } from './themeAttributes.ts';

/** Gives a document that shows a part of the body the same treatment as the body. */
export type PreviewColorPolicy = (preview: Document) => void;

/**
 * Inverts the colours of a freshly rendered body, unless its author declared it "only light" or has
 * put it on a picture.
 * `sourceHtml` is the body as received; it is only parsed inertly.
 */
export function applyMailBodyAutoDarkMode(
  bodyDocument: Document,
  sourceHtml: string,
  enabled: boolean,
  sanitizedSource?: Document,
): PreviewColorPolicy | undefined {
  if (!enabled) return undefined;
  const source = sanitizedSource ?? readLegacySource(bodyDocument, sourceHtml);
  const { documentElement: root, body } = bodyDocument;
  const finishers = [
    applyInlineColorScheme(source.documentElement, root),
    applyInlineColorScheme(source.body, body),
  ];
  const staysLight = [
    getMetaColorScheme(sourceHtml),
    readComputedScheme(root),
    readComputedScheme(body),
  ].some(isOnlyLight);
  for (const finish of finishers) finish(staysLight);
  return staysLight || isOnPhoto(bodyDocument)
    ? applyLightMailShell(bodyDocument)
    : applyInversion(bodyDocument);
}

function readLegacySource(bodyDocument: Document, sourceHtml: string): Document {
  const source = bodyDocument.implementation.createHTMLDocument();
  source.open();
  source.write(sourceHtml);
  source.close();
  return source;
}

function applyInlineColorScheme(authored: HTMLElement | null, rendered: HTMLElement) {
  const own = readInlineScheme(rendered);
  const authoredScheme = authored && readInlineScheme(authored);
  if (authoredScheme?.value) writeInlineScheme(rendered, authoredScheme);
  return (keepOnlyLight: boolean) => {
    if (!(keepOnlyLight && isOnlyLight(authoredScheme?.value ?? ''))) {
      writeInlineScheme(rendered, own);
    }
  };
}

/** Reads the raw HTML, because sanitising removes meta elements. */
function getMetaColorScheme(sourceHtml: string): string {
  if (!/color-scheme/i.test(sourceHtml)) return '';
  const template = document.createElement('template');
  template.innerHTML = sourceHtml;
  const { style } = document.createElement('div');
  for (const meta of template.content.querySelectorAll(`meta[name="${COLOR_SCHEME}" i][content]`)) {
    style.setProperty(COLOR_SCHEME, meta.getAttribute('content'));
    const scheme = style.getPropertyValue(COLOR_SCHEME);
    if (scheme) return scheme;
  }
  return '';
}

function applyInversion(bodyDocument: Document): PreviewColorPolicy {
  markPhotos(bodyDocument);
  const sheet = bodyDocument.createElement('style');
  sheet.setAttribute(inversionAttribute, '');
  // Images are inverted twice, which restores their colours. So is all that lies on a picture.
  sheet.textContent = `body, img, :where([${backdropAttribute}]) {
      filter: invert(1) hue-rotate(180deg);
    }
    :where([${backdropAttribute}]) img { filter: none; }
    [${backdropAttribute}] {
      background-color: attr(${backdropAttribute} type(<color>)) !important;
    }
    img[${backdropAttribute}] { background-clip: content-box !important; }`;
  bodyDocument.head.prepend(sheet);
  return (preview) => preview.body.append(preview.importNode(sheet, true));
}
