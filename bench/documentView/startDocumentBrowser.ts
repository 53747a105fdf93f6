import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { findChromium } from '../../src/main/host/browser/findChromium.ts';
import { bundlePage } from '../support/bundlePage.ts';
import { START_MARK } from '../support/mainThread.ts';

declare global {
  /** Makes the text of a document with so many paragraphs, before anything is measured. */
  var prepare: (count: number) => void;
  var openEditor: (kind: 'library' | 'plain') => void;
  /** Puts the caret into the middle of the document. */
  var placeCaret: () => void;
  var getLength: () => number;
  /** Copies so many lines; as HTML, some of their words are bold or links. */
  var fillClipboard: (count: number, flavour: 'text' | 'html') => Promise<void>;
  /** Scrolls from the top to the end, one step in each frame. */
  var scrollThrough: (steps: number) => Promise<void>;
}

const richText = fileURLToPath(
  new URL('../../packages/quintel-ostrand/src/testing/richText.ts', import.meta.url),
);

const entrySource = `
  import { createHistoryPlugin, createRenderNodePlugin, createVirtualizeManager } from 'quintel-ostrand/engine';
  import { Selection, TextPoint, Value, addMark, select } from 'quintel-ostrand/model';
  import { Content, DomParser, Provider, createHtmlClipboardPlugin } from 'quintel-ostrand/view';
  import { createRichText } from '${richText}';
  import { createRoot } from 'react-dom/client';

  const line = 'The delivery for the north pier is planned for Tuesday, and the crew has confirmed that the berth will be free.';
  const style = document.head.appendChild(document.createElement('style'));
  style.textContent = 'body { margin: 0; font: 15px/1.5 Arial, sans-serif } #host { width: 900px; height: 760px; overflow: auto; position: relative } p { margin: 0 0 8px }';
  const host = document.body.appendChild(document.createElement('div'));
  host.id = 'host';
  const plugins = [
    createHistoryPlugin(),
    createHtmlClipboardPlugin(),
    {
      onKeyDown: (event, editor, next) =>
        event.ctrlKey && event.key === 'b' ? editor.command(addMark, 'bold') : next(),
    },
    { renderMark: ({ mark, children }, _, next) => (mark.type === 'bold' ? <b>{children()}</b> : next()) },
    createRenderNodePlugin({
      paragraph: [({ attributes, children }) => <p {...attributes}>{children()}</p>],
      link: [({ attributes, children }) => <a href="#plan" {...attributes}>{children()}</a>],
    }),
  ];
  const bold = [{ type: 'bold', data: {} }];
  const createText = (...leaves) => ({
    klass: 'text',
    leaves: leaves.map((text, index) => ({ text, marks: index === 1 ? bold : [] })),
  });
  // Half of the paragraphs have bold words, every third one a link.
  const createNodes = (index) => [
    index % 2 ? createText(index + ' ' + line) : createText(index + ' ', 'North pier: ', line),
    ...(index % 3 ? [] : [{ klass: 'inline', type: 'link', nodes: [createText('the plan')] }, createText('.')]),
  ];
  const toHtml = ({ klass, leaves, nodes }) =>
    klass === 'text'
      ? leaves.map(({ text, marks }) => (marks.length ? '<b>' + text + '</b>' : text)).join('')
      : '<a href="#plan">' + nodes.map(toHtml).join('') + '</a>';
  const createAll = (length) =>
    Array.from({ length }, (_, index) => ({
      klass: 'block',
      type: 'paragraph',
      nodes: createNodes(index),
    }));
  const toPage = (nodes) =>
    nodes.map((paragraph) => '<p>' + paragraph.nodes.map(toHtml).join('') + '</p>').join('');
  const toText = ({ leaves, nodes }) =>
    leaves ? leaves.map(({ text }) => text).join('') : nodes.map(toText).join('');
  let count, json, html, controller, plain;

  globalThis.prepare = (paragraphs) => {
    count = paragraphs;
    const nodes = createAll(count);
    json = { document: { nodes } };
    html = toPage(nodes);
  };
  globalThis.openEditor = (kind) => {
    setTimeout(() => {
      performance.mark('${START_MARK}');
      if (kind === 'plain') {
        plain = host.appendChild(document.createElement('div'));
        plain.contentEditable = 'true';
        plain.style.whiteSpace = 'break-spaces';
        plain.innerHTML = html;
        return;
      }
      createRoot(host).render(
        <Provider value={Value.fromJSON(json)} plugins={plugins} serializer={createRichText(new DomParser())} enableVirtualize={createVirtualizeManager} controllerRef={(created) => { controller = created; }}>
          <Content aria-label="Text" getScrollableContainer={() => host} />
        </Provider>,
      );
    });
  };
  globalThis.placeCaret = () => {
    const index = Math.min((count >> 1) | 1, count - 1);
    if (plain) {
      const middle = plain.children[index];
      middle.scrollIntoView({ block: 'center' });
      plain.focus({ preventScroll: true });
      getSelection().collapse(middle.firstChild, 8);
      return;
    }
    const { key } = controller.value.document.getChild(index).getFirstText();
    controller.virtualizeManager.viewManager.scrollToNodeByIndex(index, controller.view, -300);
    select(controller, Selection.at(new TextPoint({ key, offset: 8 })));
    controller.setIsFocused(true);
  };
  globalThis.fillClipboard = (lines, flavour) => {
    const nodes = createAll(lines);
    const types = {
      'text/plain': nodes.map(toText).join('\\n'),
      ...(flavour === 'html' && { 'text/html': toPage(nodes) }),
    };
    const blobs = Object.entries(types).map(([type, text]) => [type, new Blob([text], { type })]);
    return navigator.clipboard.write([new ClipboardItem(Object.fromEntries(blobs))]);
  };
  globalThis.getLength = () => (plain ? plain.textContent : controller.value.document.text).length;
  globalThis.scrollThrough = async (steps) => {
    for (let step = 1; step <= steps; step += 1) {
      await new Promise(requestAnimationFrame);
      performance.mark('${START_MARK}');
      host.scrollTop = ((host.scrollHeight - host.clientHeight) * step) / steps;
    }
  };
`;

/** A production build of the document editor, beside a plain editable element. */
export async function startDocumentBrowser() {
  const script = await bundlePage(entrySource);
  const browser = await chromium.launch({
    executablePath: findChromium(),
    chromiumSandbox: process.getuid?.() !== 0,
  });
  return {
    async openPage(kind: 'library' | 'plain', paragraphs: number) {
      const page = await browser.newPage({
        viewport: { width: 1280, height: 800 },
        permissions: ['clipboard-read', 'clipboard-write'],
      });
      await page.route('**', (route) =>
        route.fulfill({ body: '<!doctype html>', contentType: 'text/html' }),
      );
      await page.goto('https://mail.localhost/');
      await page.addScriptTag({ content: script });
      const cdp = await page.context().newCDPSession(page);
      await page.evaluate((count) => prepare(count), paragraphs);
      return { page, cdp, open: () => page.evaluate((each) => openEditor(each), kind) };
    },
    [Symbol.asyncDispose]: () => browser.close(),
  };
}
