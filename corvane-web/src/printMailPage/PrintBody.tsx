import { printProfile } from 'corvane-html-sanitizer';
import { prepareBody, proportionalImageStyles } from 'mail-html-renderer';
import { type MouseEvent, useLayoutEffect, useRef } from 'react';
import { styled } from 'styled-components';
import {
  isDownloadAttachmentSchemeUri,
  mailAttachmentDownloadProtocol,
} from '#common/customProtocol/index.ts';
import { keepScreenLayout } from './keepScreenLayout.ts';
import { processHtmlMailBody } from './processHtmlMailBody.ts';

/** Keeps positioned content of the mail from covering the header rows. */
const Boundary = styled.div`
  contain: layout paint;
`;

const baseStyle = `
  :where(body) { margin: 0; overflow-wrap: break-word }
  /* In a table cell, it would squeeze small images. */
  :where(img:not(table img)) { max-width: 100% }
  :where(pre) { white-space: pre-wrap }
  :where(html) { print-color-adjust: exact }
  @layer {
    ${proportionalImageStyles}
    /* Out of the flow, or cut to a height, a body would print blank. */
    html, body {
      position: static !important;
      height: auto !important;
      max-height: none !important;
      overflow: visible !important;
    }
  }
`;

/** The width of an A4 page between its margins; Letter is slightly wider. */
const paperWidthPx = 672;

/** Paper can't scroll sideways, so a wider mail is shrunk rather than cut off. */
function fitToPaper(host: HTMLElement): void {
  host.style.cssText = `width: ${paperWidthPx}px`;
  const zoom = paperWidthPx / host.scrollWidth;
  host.style.cssText = zoom < 1 ? `zoom: ${zoom}` : '';
}

const blockLinks = (event: MouseEvent) => event.preventDefault();

/**
 * An HTML body on paper. A frame cannot break across pages, so the body goes into a shadow tree,
 * which keeps the mail's styles to itself.
 */
export function PrintBody({ html, apiHost }: { html: string; apiHost: string }) {
  const hostRef = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    const host = hostRef.current;
    if (!host) return;
    const { documentElement } = prepareBody(
      processHtmlMailBody({ html, isAllowedCustomImageSrc: isDownloadAttachmentSchemeUri }),
      { absoluteUrlPrefix: apiHost, hostImageProtocols: [mailAttachmentDownloadProtocol] },
      printProfile,
    );
    const style = Object.assign(document.createElement('style'), { textContent: baseStyle });
    const root = host.shadowRoot ?? host.attachShadow({ mode: 'open' });
    root.replaceChildren(style, documentElement);
    keepScreenLayout(root.styleSheets);
    const refit = () => fitToPaper(host);
    refit();
    // By then the images have loaded, and may have widened the mail.
    window.addEventListener('beforeprint', refit);
    return () => window.removeEventListener('beforeprint', refit);
  }, [html, apiHost]);

  return (
    <Boundary onClickCapture={blockLinks} onAuxClickCapture={blockLinks}>
      <div ref={hostRef} />
    </Boundary>
  );
}
