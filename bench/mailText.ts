/*
 * Times how long a Chromium page takes to turn mail HTML into a DOM with links, for bodies of
 * about 1 to 8 MB. The bundle is built in memory and injected first, because prepareAndLink reads
 * its functions from the global mailText. That function is sent to the page as source, so it can
 * use its argument, that global and the browser's own names, but no variable of this module. It
 * returns medians, which become one figure per size.
 */
import { chromium } from 'playwright-core';
import { build } from 'vite';
import { findChromium } from '../src/main/host/browser/findChromium.ts';
import { atMost } from './support/figure.ts';

export const name = 'Mail bodies in a page';

/**
 * No file has this id; the plugin in bundle() resolves it and supplies entrySource as its text.
 */
const entry = 'virtual:mail-text';
const entrySource = `
  export { processHtmlNbsp } from 'corvane-utils';
  export {
    convertEmailAndUriToLinks,
    preProcessMailRelativeImage,
    removeWordSectionStyle,
    replaceCidWithUrlInHtml,
  } from 'corvane-utils/dom';
`;

/** What the page finds under the bundle's name. */
declare const mailText: typeof import('corvane-utils') & typeof import('corvane-utils/dom');

/** One paragraph, picture and table of the kind that office mails repeat. */
const piece = `<p class="MsoNormal" style="margin: 0cm; font-size: 11pt">Dear&nbsp;&nbsp;colleague,
  please compare the figures of <b>last quarter</b> with the plan and write to ann.lee@firma.example
  or bob@firma.example before Friday. The whole report is at https://files.firma.example/q3?view=all,
  the agenda at www.firma.example/agenda.<o:p></o:p></p>
<p><img src="cid:logo@mail" width="1"><img src="/attachment/download?f=1" width="1"></p>
<table border="1"><tr><td>Revenue</td><td>1.204,50</td></tr><tr><td>Costs</td><td>980,10</td></tr></table>
`;

/** Prepares and links ever larger mails, each in a fresh element of a real page. */
export async function run() {
  // Chromium refuses to run sandboxed as root, so the sandbox is off for user id 0. Where getuid
  // doesn't exist, undefined !== 0 leaves it on.
  const browser = await chromium.launch({
    executablePath: findChromium(),
    chromiumSandbox: process.getuid?.() !== 0,
  });
  try {
    const page = await browser.newPage({ offline: true });
    await page.addScriptTag({ content: await bundle() });

    const figures = [];
    for (const megabytes of [1, 2, 4, 8]) {
      // The repeat count is cut to a whole number, so a body ends just short of its nominal size.
      const { parsed, opened, rewritten } = await page.evaluate(prepareAndLink, {
        html: `<div class="WordSection1">${piece.repeat((megabytes * 1e6) / piece.length)}</div>`,
        rounds: 5,
      });
      // The limit grows in step with the size, 250 ms for 1 MB and 2000 ms for 8 MB, so work that
      // grows faster than the text shows up at the large sizes.
      figures.push({
        figure: `${megabytes} MB`,
        value: `prepared and linked in ${opened} ms, with every rewriting there is in ${rewritten} ms, only parsed in ${parsed} ms`,
        aim: atMost(opened, megabytes * 250, 'ms'),
      });
    }
    return figures;
  } finally {
    await browser.close();
  }
}

async function bundle(): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: 'warn',
    define: { 'process.env.NODE_ENV': '"production"' },
    plugins: [
      {
        name: 'entry',
        // Accepts the id with a path in front of it as well, and returns the bare id that load
        // compares with.
        resolveId: (id) => (id.endsWith(entry) ? entry : undefined),
        load: (id) => (id === entry ? entrySource : undefined),
      },
    ],
    build: { write: false, lib: { entry, formats: ['iife'], name: 'mailText' } },
  });
  // A build gives one result, an array of them or a watcher. Flattening treats the first two
  // alike, and the check for output rules out the third.
  const [result] = [built].flat();
  if (!result || !('output' in result)) throw new Error('The build gave no bundle.');
  return result.output[0].code;
}

/** Runs in the page; returns median times in milliseconds. */
function prepareAndLink({ html, rounds }: { html: string; rounds: number }) {
  const {
    processHtmlNbsp,
    removeWordSectionStyle,
    preProcessMailRelativeImage,
    replaceCidWithUrlInHtml,
    convertEmailAndUriToLinks,
  } = mailText;
  const absoluteUrlPrefix = 'https://mail.localhost/';
  const cidToUrlMap = new Map([['logo@mail', 'https://mail.localhost/logo.png']]);

  // Replacing the previous element before the clock starts keeps earlier bodies out of the
  // document and out of the time. Nothing is awaited, so painting isn't part of it.
  const medianTime = (job: (body: HTMLElement) => void) => {
    const times = Array.from({ length: rounds }, () => {
      const body = document.createElement('div');
      document.body.replaceChildren(body);
      const start = performance.now();
      job(body);
      return performance.now() - start;
    });
    // The comparator is needed because sort compares as text by default. With 5 rounds the median
    // is at index 2.
    return Math.round(times.sort((a, b) => a - b)[Math.floor(rounds / 2)] ?? 0);
  };

  const parsed = medianTime((body) => {
    body.innerHTML = html;
  });
  // The first two steps work on the string and must come before parsing; linking then works on the
  // finished DOM.
  const opened = medianTime((body) => {
    const mailBody = processHtmlNbsp(html);
    body.innerHTML = preProcessMailRelativeImage({ mailBody, absoluteUrlPrefix });
    convertEmailAndUriToLinks(body);
  });
  const rewritten = medianTime((body) => {
    const mailBody = removeWordSectionStyle(processHtmlNbsp(html));
    body.innerHTML = replaceCidWithUrlInHtml({
      html: preProcessMailRelativeImage({ mailBody, absoluteUrlPrefix }),
      cidToUrlMap,
    });
    convertEmailAndUriToLinks(body);
  });
  // Just the last body is still in the document here. One link per 1,000 characters is well below
  // what the sample text offers, so fewer means that linking didn't work.
  if (document.links.length < html.length / 1000) throw new Error('Links are missing.');
  return { parsed, opened, rewritten };
}
