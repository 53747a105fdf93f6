/*
 * Checks event dispatch in a browser: the order in which handlers run and how one stops the rest,
 * how long a native listener lives, and how the command of a clicked element is found. The first
 * two tests use a bare class with the event target mixed in; the last calls the click helper
 * directly on a detached tree.
 */
import { expect, test, vi } from 'vitest';
import { createClass } from '../class/createClass.ts';
import { eventHelper } from './eventHelper.ts';
import { eventTarget } from './eventTarget.ts';

class Source extends createClass({ Implements: [eventTarget] }) {}

test('runs handlers in order until one stops the event', () => {
  const source = new Source();
  const calls: unknown[] = [];
  // One call registers the handler under both names, so it records 1 from `First` and 2 from
  // `Second`.
  source.on('First Second', (data) => void calls.push(data));
  source.on('First', (_, event) => event.stopImmediatePropagation());
  source.on('First', () => void calls.push('not reached'));
  expect(source.fire('First', 1).isImmediatePropagationStopped()).toBe(1);
  expect(source.fire('Second', 2).isImmediatePropagationStopped()).toBe(0);
  expect(source.fire('Unheard').isImmediatePropagationStopped()).toBe(0);
  expect(calls).toEqual([1, 2]);
});

test('listens for a native event only while it has a handler', () => {
  const element = document.createElement('div');
  const remove = vi.spyOn(element, 'removeEventListener');
  const source = new Source({ cfg_get_event_target: () => element });
  const [first, second] = [vi.fn(), vi.fn()];
  source.on('click', first);
  source.on('click', second);
  element.click();
  source.offByFunc('click', first);
  // `second` still needs the native listener, so taking away `first` must not remove it.
  expect(remove).not.toHaveBeenCalled();
  element.click();
  source.dispose();
  expect(remove).toHaveBeenCalledOnce();
  element.click();
  expect([first, second].map((handler) => handler.mock.calls.length)).toEqual([1, 2]);
});

test('finds the command of a clicked element, not above the root', () => {
  const outer = document.createElement('div');
  outer.innerHTML = '<div _clk="outer"><section><p _clk="ok"><b></b></p><i></i></section></div>';
  const root = outer.querySelector('section') as HTMLElement;
  const find = (selector: string) =>
    eventHelper.getClick(outer.querySelector(selector) as Node, root);
  expect(find('b')).toEqual({ node: outer.querySelector('p'), value: 'ok' });
  // Nothing from `i` up to the section has a `_clk`, so the result is empty although the div above
  // the root has one.
  expect(find('i')).toEqual({});
});
