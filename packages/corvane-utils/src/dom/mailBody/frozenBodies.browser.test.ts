import { expect, it } from 'vitest';
import { isTooComplexToRender } from '../../mailText/index.ts';
import { markBodyAsShown, restoreFrozenBodies } from './frozenBodies.ts';

it('shows a body as text that was being opened when the page ended twice without notice', () => {
  const [closed, frozen] = ['<p>Closed</p>', '<p>Frozen <img src="https://a.example/1"></p>'];
  markBodyAsShown(frozen);
  restoreFrozenBodies();
  expect(isTooComplexToRender(frozen)).toBe(false);
  markBodyAsShown(closed)();
  markBodyAsShown(frozen);
  restoreFrozenBodies();
  expect(isTooComplexToRender(closed)).toBe(false);
  expect(isTooComplexToRender(frozen)).toBe(true);
  // As a reply quotes it.
  expect(isTooComplexToRender('<p>Frozen&nbsp;<img src="cid:1"></p>')).toBe(true);
});
