/*
 * Compares how fast two mail renderers paint the same mail, and times a menu of 200 entries. The
 * source in entrySource is bundled and injected into a page, where it sets the globals openMail
 * and openMenu; run calls them through evaluate and gets milliseconds back. Both views are
 * measured in the same page, and the menu comes after them. The machine's load is listed first, to
 * help judge the times.
 */
import { loadavg } from 'node:os';
import { chromium } from 'playwright-core';
import { findChromium } from '../src/main/host/browser/findChromium.ts';
import { bundlePage } from './support/bundlePage.ts';
import { atMost, duration, type Figure } from './support/figure.ts';
import { median } from './support/median.ts';

export const name = 'Older widget kit and older view of mails';

type View = 'newer' | 'older';

/**
 * Declared with var, since let and const wouldn't add the names to the type of globalThis.
 */
declare global {
  /** Each resolves to the time until the result is painted. */
  var openMail: (html: string, view: View) => Promise<number>;
  var openMenu: (entryCount: number) => Promise<number>;
}

/**
 * An animation frame callback runs before the paint and the timeout set in it after, so the
 * measured time includes the paint. flushSync makes React render within open() instead of
 * scheduling it for later. The changing key forces a fresh mount, and rendering null afterwards
 * removes the mail, so the next one starts from an empty pane.
 */
const entrySource = `
  import { HtmlRendererV2 } from 'mail-html-renderer';
  import { HtmlRenderer } from 'mail-html-renderer/legacy';
  import { createElement } from 'react';
  import { flushSync } from 'react-dom';
  import { createRoot } from 'react-dom/client';
  import { Menu, MenuList } from 'webmail-ravelin';
  import kitStyles from '/packages/webmail-ravelin/src/styles/index.css?inline';

  document.head.appendChild(document.createElement('style')).textContent = kitStyles;
  const pane = document.body.appendChild(document.createElement('div'));
  pane.style.width = '560px';
  const root = createRoot(pane);
  const trigger = document.body.appendChild(document.createElement('button'));
  const views = { newer: HtmlRendererV2, older: HtmlRenderer };

  async function timeUntilPainted(open) {
    const start = performance.now();
    open();
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    return performance.now() - start;
  }

  globalThis.openMail = async (body, view) => {
    const props = { key: performance.now(), body, title: 'Mail', previewLabel: 'View' };
    const time = await timeUntilPainted(() =>
      flushSync(() => root.render(createElement(views[view], props))),
    );
    flushSync(() => root.render(null));
    return time;
  };

  globalThis.openMenu = async (entryCount) => {
    const items = Array.from({ length: entryCount }, (_, value) => ({ value, text: 'Entry ' + value }));
    const menu = new Menu({ cfg_component: { type: MenuList, args: { cfg_items: items } } });
    const time = await timeUntilPainted(() => menu.show({ trigger }));
    menu.dispose();
    return time;
  };
`;

const letter =
  '<p>The berth plan for next week is ready. Please check the <b>arrival times</b> and the <a href="https://hollin.example/plan">crane assignments</a> before Friday, and tell me what has to move.</p>'.repeat(
    20,
  );
/**
 * A data URL, so the pictures of the newsletter need no request.
 */
const picture =
  "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 60 20'/%3E";
const article = `<tr><td width="200"><img width="200" height="90" src="${picture}"></td><td style="padding: 12px"><h3>Berth times fall</h3><p>Ships waited 11.4 hours on average, two hours less than in spring.</p></td></tr>`;
/** Wider than the pane, so each view has to fit it. */
const newsletter = `<table width="640" align="center"><tr><td colspan="2"><img width="640" height="120" src="${picture}"></td></tr>${article.repeat(15)}</table>`;

export async function run(): Promise<Figure[]> {
  // Bundling comes before the launch, so a failed build leaves no browser running.
  const script = await bundlePage(entrySource);
  const browser = await chromium.launch({
    executablePath: findChromium(),
    chromiumSandbox: process.getuid?.() !== 0,
  });
  try {
    const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
    // Answers the page's requests with an empty document, so the address below opens without a
    // server. It has to be in place before goto, and the script has to follow goto, since
    // navigating would discard its globals.
    await page.route('**', (route) =>
      route.fulfill({ body: '<!doctype html>', contentType: 'text/html' }),
    );
    await page.goto('https://mail.localhost/');
    await page.addScriptTag({ content: script });

    // Measures one mail in both views and reports the older one's median relative to the newer
    // one's. Of 45 rounds the first 5 are dropped, which leaves 40 times per view.
    async function compareViews(kind: string, html: string): Promise<Figure> {
      const times: Record<View, number[]> = { newer: [], older: [] };
      // In turn, so that a busy machine slows both down.
      for (let round = 0; round < 45; round++) {
        for (const view of ['newer', 'older'] as const) {
          // evaluate passes a single argument, hence the tuple. openMail is the page's global
          // here, not a function of this process.
          const time = await page.evaluate(([body, each]) => openMail(body, each), [
            html,
            view,
          ] as const);
          // The first ones compile the code.
          if (round >= 5) times[view].push(time);
        }
      }
      const [newer, older] = [median(times.newer), median(times.older)];
      // A ratio depends less on the machine than milliseconds do: 12 ms beside 10 ms gives 1.20,
      // against a limit of 1.3.
      const ratio = older / newer;
      return {
        figure: `${kind} in the older view, beside the newer one`,
        value: `${older.toFixed(1)} ms, ${ratio.toFixed(2)} × ${newer.toFixed(1)} ms`,
        aim: atMost(ratio, 1.3, '×'),
      };
    }

    // Awaited one after the other, because both use the same pane.
    const views = [
      await compareViews('A letter', letter),
      await compareViews('A wide newsletter', newsletter),
    ];
    // Must stay the first call of openMenu in this page, because it is there to show what the
    // first use costs. The 15 later calls are reported apart from it.
    const first = await page.evaluate(() => openMenu(200));
    const later: number[] = [];
    for (let round = 0; round < 15; round++) later.push(await page.evaluate(() => openMenu(200)));
    // The load is the average over the last minute, read once the measuring is done.
    return [
      { figure: 'Load of the machine', value: loadavg()[0]?.toFixed(1) ?? '' },
      ...views,
      duration('A menu of 200 entries, first time', first, 50),
      duration('A menu of 200 entries, later', median(later), 50),
    ];
  } finally {
    await browser.close();
  }
}
