import { chromium } from 'playwright-core';
import { findChromium } from '../../src/main/host/browser/findChromium.ts';
import { bundlePage } from '../support/bundlePage.ts';

/** `bare` is an editable element without any editor: what the browser itself takes. */
export type EditorKind = 'newer' | 'classic' | 'bare';

declare global {
  /** Mounts a new editor and resolves to the time until it is painted with the focus in its body. */
  var mountEditor: (html: string, collapseQuote: boolean, kind?: EditorKind) => Promise<number>;
  var editorHandle: {
    focus(): void;
    getContent(): string;
    setContent(html: string): void;
    getRoot(): HTMLElement;
  };
  var exportCount: number;
}

const entrySource = `
  import { KitThemeProvider } from 'corvane-component';
  import { tokens } from 'corvane-design-tokens';
  import { createElement } from 'react';
  import { flushSync } from 'react-dom';
  import { createRoot } from 'react-dom/client';
  import { PureEditor } from '/corvane-web/src/modules/editor/classic/PureEditor.tsx';
  import { MailEditor } from '/corvane-web/src/modules/editor/mailEditor/MailEditor.tsx';
  import { initMessageCatalogues } from '/corvane-web/src/service/i18n/initMessageCatalogues.ts';
  import { en } from '/corvane-web/src/translations/en/index.ts';

  initMessageCatalogues({ language: 'en', resources: { en: { translation: en } } });
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  const ignore = () => {};
  const exportCounter = {
    getName: () => 'ExportCounter',
    initialize: ignore,
    dispose: ignore,
    onPluginEvent: ({ eventType }) => eventType === 'extractContentWithDom' && exportCount++,
  };
  const BareEditor = ({ ref, style, initialContent }) => (
    <div
      ref={(root) => {
        root?.focus();
        ref(root && { getRoot: () => root, getContent: () => root.innerHTML });
      }}
      role="textbox"
      contentEditable
      style={{ ...style, overflow: 'auto' }}
      dangerouslySetInnerHTML={{ __html: initialContent }}
    />
  );
  const editors = { newer: MailEditor, classic: PureEditor, bare: BareEditor };
  globalThis.mountEditor = async (html, collapseQuote, kind = 'newer') => {
    globalThis.exportCount = 0;
    const start = performance.now();
    const props = {
      key: start,
      ref: (handle) => void (globalThis.editorHandle = handle),
      style: { height: 760 },
      autoFocus: true,
      initialContent: html,
      collapseQuote,
      plugins: [exportCounter],
      searchPeople: async () => [],
      openLinkExternal: ignore,
      onEditorReady: (instance) => void (globalThis.editorInstance = instance),
    };
    flushSync(() =>
      root.render(
        <KitThemeProvider tokens={tokens}>{createElement(editors[kind], props)}</KitThemeProvider>,
      ),
    );
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    return performance.now() - start;
  };
`;

/** Large enough for the mouse. */
const picture = Buffer.from('R0lGODlhGAAYAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64');

/**
 * A production build of the compose editor in a browser without network. The page also runs
 * `moreSource`, which finds the mounted editor as `editorInstance`.
 */
export async function startEditorBrowser(moreSource = '') {
  const script = await bundlePage(entrySource + moreSource);
  const browser = await chromium.launch({
    executablePath: findChromium(),
    chromiumSandbox: process.getuid?.() !== 0,
  });
  return {
    async newPage() {
      const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
      await page.route('**', (route) =>
        route.fulfill(
          route.request().resourceType() === 'image'
            ? { body: picture, contentType: 'image/gif' }
            : { body: '<!doctype html>', contentType: 'text/html' },
        ),
      );
      await page.goto('https://mail.localhost/');
      await page.addScriptTag({ content: script });
      return page;
    },
    [Symbol.asyncDispose]: () => browser.close(),
  };
}
