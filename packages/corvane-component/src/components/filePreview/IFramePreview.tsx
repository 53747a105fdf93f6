import { printProfile, sanitizeHtmlToDocument } from 'corvane-html-sanitizer';
import { type Ref, useEffect, useImperativeHandle, useState } from 'react';
import { styled } from 'styled-components';
import { PreviewNotice } from './UnsupportedPreview.tsx';

const Frame = styled.iframe`
  display: block;
  width: 100%;
  height: 100%;
  border: 0;
  background: #fff;
  color-scheme: light;

  &[aria-hidden='true'] {
    position: absolute;
    width: 0;
    height: 0;
    visibility: hidden;
  }
`;

const cssUrl = /(url\(\s*)(?:(["'])(.*?)\2|([^'"()\s]+))/gis;

/** Points the document at its pictures. The content security policy forbids a base URL for it. */
function resolveUrls(copy: Document, baseUrl: string) {
  const resolve = (url: string) =>
    url.startsWith('#') ? url : (URL.parse(url, baseUrl)?.href ?? url);
  const resolveCss = (css: string) =>
    css.replace(
      cssUrl,
      (_, start: string, quote = '', quoted?: string, bare = '') =>
        start + quote + resolve(quoted ?? bare) + quote,
    );

  for (const name of ['src', 'href', 'background']) {
    for (const element of copy.querySelectorAll(`[${name}]`)) {
      element.setAttribute(name, resolve(element.getAttribute(name) ?? ''));
    }
  }
  for (const element of copy.querySelectorAll('[style*="url("]')) {
    element.setAttribute('style', resolveCss(element.getAttribute('style') ?? ''));
  }
  for (const sheet of copy.querySelectorAll('style')) {
    sheet.textContent = resolveCss(sheet.textContent);
  }
  for (const image of copy.querySelectorAll('[srcset]')) image.removeAttribute('srcset');
}

/** A script-free copy of the rendition; undefined when it cannot be fetched. */
async function fetchCopy(src: string, signal: AbortSignal): Promise<string | undefined> {
  const response = await fetch(src, { signal });
  if (!response.ok) return undefined;
  const copy = sanitizeHtmlToDocument(await response.text(), printProfile);
  resolveUrls(copy, response.url);
  // The sandbox allows no new windows, so the target keeps links from leaving the copy.
  const base = Object.assign(copy.createElement('base'), { target: '_blank' });
  const style = copy.createElement('style');
  style.textContent = '* { user-select: none !important; }';
  copy.head.prepend(base, style);
  return `<!doctype html>${copy.documentElement.outerHTML}`;
}

export interface IFramePreviewHandle {
  /** Set once the document can be printed. */
  print?: () => unknown;
  /** The document will never become printable. */
  hasFailed: boolean;
}

export interface IFramePreviewProps {
  src: string;
  title: string;
  disablePrint: boolean;
  disableSelectionAndContextMenu?: boolean;
  loadFailedText: string;
  /**
   * Called when the user starts to print. Once the document is ready, which can take seconds, the returned
   * function gets what opens the print dialog.
   */
  startPrinting: () => (print: () => void) => void;
  ref?: Ref<IFramePreviewHandle>;
}

/**
 * A document's HTML rendition. A page can neither print nor restrict a frame of another origin, so
 * both use a copy in a frame of our own. Of a large table, that takes seconds and much memory: to
 * be printed, it's made when the user prints.
 */
export function IFramePreview({
  src,
  title,
  disablePrint,
  disableSelectionAndContextMenu: showsCopy = false,
  loadFailedText,
  startPrinting,
  ref,
}: IFramePreviewProps) {
  const [isShown, setIsShown] = useState(false);
  const [isPrintRequested, setIsPrintRequested] = useState(false);
  const needsCopy = showsCopy || isPrintRequested;
  const [copy, setCopy] = useState<{ html?: string }>();
  const [copyWindow] = useState(() => Promise.withResolvers<Window | null>());
  const hasFailed = copy !== undefined && copy.html === undefined;

  useEffect(() => {
    if (!needsCopy) return;
    const request = new AbortController();
    void fetchCopy(src, request.signal)
      .catch(() => undefined)
      .then((html) => {
        if (request.signal.aborted) return;
        setCopy({ html });
        if (html === undefined) copyWindow.resolve(null);
      });
    return () => request.abort();
  }, [src, needsCopy, copyWindow]);

  useImperativeHandle(ref, () => {
    async function print() {
      setIsPrintRequested(true);
      const printWhenAwaited = startPrinting();
      const copied = await copyWindow.promise;
      if (copied) printWhenAwaited(() => copied.print());
    }
    return { hasFailed, print: isShown && !hasFailed && !disablePrint ? print : undefined };
  }, [hasFailed, isShown, disablePrint, copyWindow, startPrinting]);

  return (
    <>
      {!showsCopy && (
        <Frame title={title} src={src} sandbox="allow-scripts" onLoad={() => setIsShown(true)} />
      )}
      {showsCopy && hasFailed && <PreviewNotice role="alert">{loadFailedText}</PreviewNotice>}
      {copy?.html && (
        <Frame
          title={title}
          aria-hidden={!showsCopy}
          srcDoc={copy.html}
          sandbox="allow-same-origin allow-modals"
          onLoad={({ currentTarget: { contentWindow } }) => {
            contentWindow?.addEventListener('contextmenu', (event) => event.preventDefault());
            copyWindow.resolve(contentWindow);
            setIsShown(true);
          }}
        />
      )}
    </>
  );
}
