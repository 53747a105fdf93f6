/*
 * Checks in a real browser that the hash history's own location changes at once while the page's
 * URL follows later.
 */
import { expect, it } from 'vitest';
import { createHashHistory } from './index.ts';

it('follows at once, and the URL a little later; Back leaves what was only just opened', async () => {
  const tabHistory = createHashHistory();
  const stopListening = tabHistory.listen(() => undefined);
  const entry = (pathname: string) => ({
    ...{ pathname, search: '', hash: '' },
    state: { tabKey: pathname, moduleType: 'note' },
  });

  // Both calls come before the URL catches up, so only `/second` is waited for.
  tabHistory.replace(entry('/first'));
  tabHistory.push(entry('/second'));
  expect(tabHistory.location).toEqual(entry('/second'));
  await expect.poll(() => location.hash).toBe('#/second');

  tabHistory.push(entry('/third'));
  // Called while `/third` may not have reached the URL yet; Back must still lead to `/second`.
  history.back();
  await expect.poll(() => tabHistory.location).toEqual(entry('/second'));
  expect(location.hash).toBe('#/second');

  stopListening();
});

it('goes on where a page ended before the URL could follow', async () => {
  const entry = {
    ...{ pathname: '/frozen', search: '?id=1', hash: '' },
    state: { tabKey: 'a', moduleType: 'note' },
  };
  createHashHistory().push(entry);
  expect(location.hash).not.toBe('#/frozen?id=1');
  // A second instance, as after a reload, finds the pending entry and brings the URL up to date
  // immediately.
  expect(createHashHistory().location).toEqual(entry);
  expect(location.hash).toBe('#/frozen?id=1');
});
