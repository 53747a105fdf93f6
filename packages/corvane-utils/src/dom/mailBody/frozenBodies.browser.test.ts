/*
 * Plays through page ends without notice: bodies are marked as shown and restored while still
 * marked, as if the page had started anew. Unmarking comes afterwards, since it would erase the
 * record that the restoring reads.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { isTooComplexToRender } from '../../mailText/index.ts';
import { markBodyAsShown, restoreFrozenBodies } from './frozenBodies.ts';

it('shows a body as text with which the page froze', () => {
  const [closed, frozen] = ['<p>Closed</p>', '<p>Frozen <img src="https://a.example/1"></p>'];
  markBodyAsShown(closed)();
  const unmark = markBodyAsShown(frozen);
  restoreFrozenBodies();
  unmark();
  expect(isTooComplexToRender(closed)).toBe(false);
  expect(isTooComplexToRender(frozen)).toBe(true);
  // As a reply quotes it.
  expect(isTooComplexToRender('<p>Frozen&nbsp;<img src="cid:1"></p>')).toBe(true);
});

it('shows a body as text that a responding page was opening when it ended twice without notice', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const [once, twice] = ['<p>Once</p>', '<p>Twice</p>'];
  for (const bodies of [[once, twice], [twice]]) {
    const unmarks = bodies.map((html) => markBodyAsShown(html));
    // After 3000 ms each body is past the 2000 ms of opening but short of the 10,000 ms that make
    // it harmless, so one end alone doesn't condemn it.
    vi.advanceTimersByTime(3000);
    restoreFrozenBodies();
    for (const unmark of unmarks) unmark();
  }
  expect(isTooComplexToRender(once)).toBe(false);
  expect(isTooComplexToRender(twice)).toBe(true);
});
