/*
 * Builds a page that renders the assistant's answer, serves it from a local HTTP server and opens
 * it in Chromium. The page's script defines `showAnswer`, which sends a request, renders the feed
 * and reports when words became visible. The server replies to that request with the answer set
 * last, cut into pieces. A caller picks the answer through `openPage` or `setAnswer` before it
 * calls `showAnswer`, and disposes of the returned object at the end.
 */
import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import type { AnswerFrame } from 'corvane-interface';
import { chromium } from 'playwright-core';
import { findChromium } from '../../src/main/host/browser/findChromium.ts';
import { bundlePage } from '../support/bundlePage.ts';

declare global {
  /** Starts a request. Resolves once all of the answer is on screen. */
  var showAnswer: () => Promise<{ firstWordsMs: number; shownLength: number }>;
}

/**
 * This is source text for the bundler, so backslashes in it are doubled: `\\w` reaches the page as
 * `\w`. The clock for the first words starts when the feed first holds a non-empty answer, not at
 * the request, which keeps the service's delay out. It stops after the frame that follows the
 * first change with two words in the box. `showAnswer` itself resolves one frame after the feed
 * has stopped generating.
 */
const entrySource = `
  import { KitThemeProvider, useObservable } from 'corvane-component';
  import { tokens } from 'corvane-design-tokens';
  import { ok } from 'corvane-err-utils';
  import { createRoot } from 'react-dom/client';
  import { GlobalConfigContext } from '/corvane-web/src/hooks/globalConfig/GlobalConfigProvider.tsx';
  import {
    AppContextProvider,
    CoreSDKProvider,
    UserAgentContextProvider,
  } from '/corvane-web/src/hooks/index.ts';
  import { AnswerText } from '/corvane-web/src/modules/assistant/answer/AnswerText.tsx';
  import { createWritingFeed } from '/corvane-web/src/modules/assistant/feeds/createWritingFeed.ts';

  const box = document.body.appendChild(document.createElement('div'));
  box.style.cssText = 'width: 700px; height: 320px; overflow: auto';
  const root = createRoot(box);
  // What links in an answer need.
  const coreSDK = { accountEndpoint: { apiOrigin: '' } };
  const config = { isInGlobalConfigProvider: true, systemEnv: {}, userSetting: {} };

  function Answer({ feed }) {
    const { shownText, isGenerating } = useObservable(feed);
    return <AnswerText text={shownText} isComplete={!isGenerating} />;
  }

  globalThis.showAnswer = async () => {
    const user = { quotation: '', input: 'Plan' };
    const command = { prompt: { type: 'DEFAULT', fn: 'composeMail' }, context: { user } };
    const connection = { apiHostPrefix: '', getHeaders: async () => ok({}), logger: {} };
    performance.mark('benchmark-start');
    const feed = createWritingFeed({ displayPrompt: 'Plan', command }, connection);
    let arrivedAt;
    let firstWordsMs;
    const isShown = new Promise((resolve) =>
      feed.subscribe(() => {
        const { answer, isGenerating } = feed.getValue();
        if (answer) arrivedAt ??= performance.now();
        if (!isGenerating) resolve();
      }),
    );
    const observer = new MutationObserver(() => {
      if (!/\\w+ \\w+/.test(box.textContent)) return;
      observer.disconnect();
      requestAnimationFrame(() => setTimeout(() => (firstWordsMs = performance.now() - arrivedAt)));
    });
    observer.observe(box, { childList: true, subtree: true, characterData: true });
    root.render(
      <KitThemeProvider tokens={tokens}>
        <CoreSDKProvider coreSDK={coreSDK}>
          <GlobalConfigContext value={config}>
            <AppContextProvider api={{ mail: {} }}>
              <UserAgentContextProvider api={{}}><Answer feed={feed} /></UserAgentContextProvider>
            </AppContextProvider>
          </GlobalConfigContext>
        </CoreSDKProvider>
      </KitThemeProvider>,
    );
    await isShown;
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    return { firstWordsMs, shownLength: box.textContent.length };
  };
`;

export interface StreamedAnswer {
  text: string;
  pieces: number;
  /**
   * The wait follows the last piece too, so 1,000 pieces with 16 ms between them take about 16
   * seconds or longer.
   */
  pauseMs: number;
}

async function sendAnswer(response: ServerResponse, { text, pieces, pauseMs }: StreamedAnswer) {
  response.writeHead(200, { 'content-type': 'text/event-stream' });
  for (let piece = 1; piece <= pieces; piece += 1) {
    // A frame carries the text from its beginning, not just what is new. The 43 characters of the
    // short answer in 2 pieces give 22 characters, up to "bert", and then all 43. Rounding up
    // makes the last piece the complete text.
    const content = text.slice(0, Math.ceil((text.length * piece) / pieces));
    const frame: AnswerFrame = { success: true, data: { content, finished: piece === pieces } };
    response.write(`data: ${JSON.stringify(frame)}\n\n`);
    await wait(pauseMs);
  }
  response.end();
}

/** The assistant's answer in a production build, fed by a service that sends what it is given. */
export async function startAnswerBrowser() {
  const script = await bundlePage(entrySource);
  let answer: StreamedAnswer | undefined;
  const server = createServer((request, response) => {
    // A POST gets the stream, and other requests get an empty page for the script to run in.
    // `sendAnswer` takes its values when it is called, so a later `setAnswer` does not change a
    // stream under way.
    if (request.method === 'POST' && answer) void sendAnswer(response, answer);
    else response.writeHead(200, { 'content-type': 'text/html' }).end('<!doctype html>');
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system choose a free port, which `server.address()` can tell only once the
  // server listens.
  await once(server, 'listening');
  const browser = await chromium.launch({
    executablePath: findChromium(),
    chromiumSandbox: process.getuid?.() !== 0,
  });
  const setAnswer = (next: StreamedAnswer) => {
    answer = next;
  };
  return {
    setAnswer,
    async openPage(first: StreamedAnswer) {
      // The answer belongs to the server, not to the page: opening a second page changes what the
      // first one gets at its next request.
      setAnswer(first);
      const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
      await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
      // The script comes after the navigation, since loading a page would discard the globals it
      // defines.
      await page.addScriptTag({ content: script });
      return { page, cdp: await page.context().newCDPSession(page) };
    },
    async [Symbol.asyncDispose]() {
      // The browser goes first, because a closing server waits for connections that are still
      // open.
      await browser.close();
      server.close();
    },
  };
}
