import type { Page } from 'playwright-core';
import type { EditorKind } from './editorPage.ts';

declare global {
  var keyTimes: number[];
}

const paragraph =
  '<p>The <b>delivery</b> for the north pier is <a href="https://example.test/plan">planned</a> for Tuesday, and the crew has confirmed that the berth will be free from the early morning until noon.</p>';
const table = `<table border="1">${'<tr><td>North pier</td><td>1,204</td><td>18</td></tr>'.repeat(3)}</table>`;
const section = paragraph.repeat(6) + table;

export const bodyOf = (kilobytes: number) =>
  section.repeat(Math.ceil((kilobytes * 1024) / section.length));

/** Runs in the page: times each key from its press until its result is laid out for the next frame. */
function recordKeyTimes() {
  globalThis.keyTimes = [];
  const root = editorHandle.getRoot();
  // The classic editor's text is in a frame.
  const { body, defaultView: view } = root.ownerDocument;
  let start = 0;
  let frameStart = 0;
  let handlerMs = 0;
  const onKeyDown = () => {
    start = performance.now();
    handlerMs = 0;
    // The wait for the next frame is the display's, not the editor's.
    requestAnimationFrame(() => {
      frameStart = performance.now();
      setTimeout(() => keyTimes.push(handlerMs + performance.now() - frameStart));
    });
  };
  const noteHandled = () => {
    body.getBoundingClientRect();
    handlerMs = performance.now() - start;
  };
  view?.addEventListener('keydown', onKeyDown, true);
  root.addEventListener('keydown', noteHandled);
  root.addEventListener('input', noteHandled);
}

/** Types into the middle of a body. Returns the times of the keys, the shortest first. */
export async function typeInBody(
  page: Page,
  {
    kilobytes,
    kind,
    onStart,
  }: { kilobytes: number; kind?: EditorKind; onStart?: () => Promise<void> },
): Promise<number[]> {
  await page.evaluate(([html, editor]) => mountEditor(html, false, editor), [
    bodyOf(kilobytes),
    kind,
  ] as const);
  const root = kind === 'classic' ? page.frameLocator('iframe').first() : page;
  await root.locator('[role="textbox"] p').nth(100).click();
  await page.evaluate(recordKeyTimes);
  await onStart?.();
  await page.keyboard.type('Could you confirm the berth for the second ship as well?\n'.repeat(4), {
    delay: 40,
  });
  return page.evaluate(() => keyTimes.toSorted((a, b) => a - b));
}

export const percentile95 = (sortedTimes: readonly number[]) =>
  sortedTimes[Math.floor(sortedTimes.length * 0.95)] ?? Number.NaN;
