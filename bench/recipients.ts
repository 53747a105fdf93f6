/*
 * Measures how fast a recipient field shows a long pasted list, and how fast it answers keys typed
 * after that. One bundle is built and then loaded into a fresh page in each of five rounds.
 * Listeners inside the page write their times to a global object, which the test reads back once
 * the browser's real input events have been handled. The figures are medians over all rounds, and
 * a field that ends up with the wrong content fails the run.
 */
import { chromium, type Page } from 'playwright-core';
import { findChromium } from '../src/main/host/browser/findChromium.ts';
import { bundlePage } from './support/bundlePage.ts';
import { atMost } from './support/figure.ts';
import { median } from './support/median.ts';

export const name = 'Recipient field in a page';

const entrySource = `
  import { KitThemeProvider, MailboxesCombobox } from 'corvane-component';
  import { tokens } from 'corvane-design-tokens';
  import { useState } from 'react';
  import { createRoot } from 'react-dom/client';

  function Fields() {
    const [mailboxes, setMailboxes] = useState([]);
    return (
      <KitThemeProvider tokens={tokens}>
        <textarea aria-label="Clipboard" />
        <MailboxesCombobox
          aria-label="To"
          value={mailboxes}
          onChange={setMailboxes}
          onCopyToClipboard={() => {}}
        />
      </KitThemeProvider>
    );
  }
  createRoot(document.body.appendChild(document.createElement('div'))).render(<Fields />);
`;

declare global {
  // The paste stays undefined until its frame has been painted, which is what the test waits for.
  var recipientTimes: { paste: number | undefined; keys: number[] };
}

const count = 1000;
const typed = 'new.person@firm.example';

/** Pastes a long list and types beside it, with real keys in a production build. */
export async function run() {
  // Chromium doesn't start with its sandbox as root, so that is switched off for user id 0. Where
  // getuid doesn't exist, the sandbox stays on.
  const browser = await chromium.launch({
    executablePath: findChromium(),
    chromiumSandbox: process.getuid?.() !== 0,
  });
  try {
    const script = await bundlePage(entrySource);
    const pastes: number[] = [];
    const keys: number[] = [];
    for (let round = 0; round < 5; round += 1) {
      const page = await browser.newPage({ viewport: { width: 1000, height: 800 } });
      // Answers every request with an empty page, so the address below needs no server. It has to
      // be in place before the navigation.
      await page.route('**', (route) => route.fulfill({ body: '', contentType: 'text/html' }));
      await page.goto('https://mail.localhost/');
      await page.addScriptTag({ content: script });
      pastes.push(await paste(page));
      keys.push(...(await type(page)));
      await page.close();
    }
    // At 60 frames a second, one frame lasts about 16 ms.
    const slowKeys = keys.filter((time) => time > 16).length;
    return [
      {
        figure: `${count} pasted addresses on screen`,
        value: `${median(pastes).toFixed(0)} ms`,
        aim: atMost(median(pastes), 300, 'ms'),
      },
      {
        figure: 'One key typed beside them, with its layout',
        value: `${median(keys).toFixed(1)} ms, ${slowKeys} of ${keys.length} above a frame`,
        aim: atMost(median(keys), 16, 'ms'),
      },
    ];
  } finally {
    await browser.close();
  }
}

/** Runs in the page: notes how long it takes to show a paste, and to lay out each typed key. */
function recordTimes(count: number) {
  const times: typeof recipientTimes = { paste: undefined, keys: [] };
  // The listeners fill this same object later, so it can be published while still empty.
  globalThis.recipientTimes = times;
  // Long lists mount over several frames.
  const notePaste = ({ timeStamp }: Event) =>
    requestAnimationFrame(function check() {
      // Looks again in each frame until enough addresses are mounted.
      if (document.querySelectorAll('[data-mailbox]').length < count) {
        return void requestAnimationFrame(check);
      }
      // The next task begins once the frame has been laid out and painted.
      setTimeout(() => {
        times.paste = performance.now() - timeStamp;
      });
    });
  // Shared by the two listeners below: a keydown sets it, and the layout after the next input
  // event reads it.
  let start = 0;
  const noteKey = () => {
    start = performance.now();
  };
  const noteLayout = () => {
    // Reading a box forces the pending layout, which brings its cost into the measured time.
    // Otherwise the browser would do it later, uncounted.
    document.body.getBoundingClientRect();
    times.keys.push(performance.now() - start);
  };
  // The page renders its response in a microtask.
  const noteInput = () => queueMicrotask(() => queueMicrotask(noteLayout));
  // These two listen in the capture phase, so they run before the field's own handlers and the
  // time includes their work.
  addEventListener('paste', notePaste, true);
  addEventListener('keydown', noteKey, true);
  addEventListener('input', noteInput);
}

/** Milliseconds from the paste to the frame that shows every address. */
async function paste(page: Page): Promise<number> {
  const addresses = Array.from({ length: count }, (_, i) => `Person ${i} <p${i}@firm.example>`);
  const clipboard = page.getByLabel('Clipboard');
  // The list goes through the real clipboard: filled into the plain text area, selected and copied
  // there, then pasted into the field.
  await clipboard.fill(addresses.join('; '));
  await clipboard.press('Control+a');
  await clipboard.press('Control+c');
  // Installed after the copying, so that Control+a and Control+c leave no trace in the times.
  await page.evaluate(recordTimes, count);
  await page.getByRole('combobox').press('Control+v');
  const time = await page.waitForFunction(() => globalThis.recipientTimes.paste);
  // The page only waits for at least this many, so a surplus shows up here.
  const tags = await page.locator('[data-mailbox]').count();
  if (tags !== count) throw new Error(`${tags} addresses are shown.`);
  return (await time.jsonValue()) ?? 0;
}

/** Milliseconds that the page works for each key, up to the finished layout. */
async function type(page: Page): Promise<number[]> {
  await page.keyboard.type(typed, { delay: 20 });
  // Proves that each key reached the field, as a dropped one would falsify the figures.
  const text = await page.getByRole('combobox').inputValue();
  if (text !== typed) throw new Error(`The field holds "${text}".`);
  return page.evaluate(() => globalThis.recipientTimes.keys);
}
