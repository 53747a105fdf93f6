/*
 * Tests the menu's rules without rendering anything: how a list of entries is read, how the active
 * path changes by mouse and by keyboard, and how often wait tries. The functions get plain
 * callbacks, and the tests compare what these recorded.
 */
import { afterEach, expect, it, test, vi } from 'vitest';
import { createActiveChange, type MenuPath } from './createActiveChange.ts';
import { loopNested, type MenuEntry } from './loopNested.ts';
import { wait } from './wait.ts';

// Runs after a failed test too, so fake timers don't reach the next one.
afterEach(() => void vi.useRealTimers());

/**
 * Has no key, which is what makes loopNested read it as a group and not as an item.
 */
const group = (title: string, ...items: MenuEntry[]) => ({ title, items });

// '-0' is a divider with index 0, and 'G1' the group G with index 1. Both share one count, which
// starts again inside a group.
test.each<[entries: MenuEntry[], read: string[]]>([
  [
    ['divider', 'a', 'divider', 'b', 'divider'],
    ['a', '-0', 'b'],
  ],
  [
    ['a', group('G', 'b'), 'c'],
    ['a', '-0', 'G1', 'b', '-2', 'c'],
  ],
  [
    [group('G', 'a', 'divider', 'b'), group('H', 'c')],
    ['G0', 'a', '-0', 'b', '-1', 'H2', 'c'],
  ],
  [
    ['a', 'divider', group('G', 'b')],
    ['a', '-0', '-1', 'G2', 'b'],
  ],
  [[{ key: 'a', title: 'A', items: ['b'] }], ['a']],
])('reads the entries %j', (entries, read) => {
  const found: string[] = [];
  loopNested(
    entries,
    ({ key }) => found.push(key),
    (marker) => found.push(marker[0] === 'divider' ? `-${marker[1]}` : `${marker[1]}${marker[2]}`),
    (key) => ({ key }),
  );
  expect(found).toEqual(read);
});

// An undefined next path means that setPath isn't called at all, as when the pointer leaves
// towards an open submenu.
test.each<
  [
    key: string | undefined,
    from: 'mouse' | 'keyboard',
    path: MenuPath,
    next: MenuPath | undefined,
    isFocusMoved: boolean,
  ]
>([
  ['more', 'mouse', [undefined], ['more', undefined], false],
  ['more', 'keyboard', [undefined], ['more'], true],
  ['plain', 'mouse', ['more', undefined], ['plain'], false],
  ['plain', 'keyboard', ['more'], ['plain'], true],
  [undefined, 'mouse', ['plain'], [undefined], false],
  [undefined, 'mouse', ['more', 'x'], undefined, false],
])('%s becomes active by %s at %j', (key, from, path, next, isFocusMoved) => {
  const setPath = vi.fn();
  // Runs the change it is given, as otherwise setPath would never be called in the keyboard cases.
  const focusOwner = vi.fn((changeState: () => void) => changeState());
  const onActiveChange = createActiveChange({
    items: [{ key: 'plain' }, { key: 'more', items: ['x'] }],
    hasSubmenu: ({ items }) => items !== undefined,
    path,
    setPath,
    focusOwner,
  });
  onActiveChange(key, { from });
  expect(setPath.mock.calls).toEqual(next ? [[next]] : []);
  expect(focusOwner).toHaveBeenCalledTimes(isFocusMoved ? 1 : 0);
});

it('waits longer after each attempt, and no longer than it may', () => {
  vi.useFakeTimers();
  // Never succeeds, so wait goes on to its limit of 12 attempts. One that succeeds at once leaves
  // no timer.
  const attempt = vi.fn(() => false);
  wait(attempt);
  vi.advanceTimersByTime(310);
  expect(attempt).toHaveBeenCalledTimes(6);
  vi.runAllTimers();
  expect(attempt).toHaveBeenCalledTimes(12);
  wait(() => true);
  expect(vi.getTimerCount()).toBe(0);
});
