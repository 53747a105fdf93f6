/*
 * Checks the show and hide cycle of a component, its disposal and its children on real elements.
 * `Panel` can hold a deferred in `step`, which keeps a showing open until the test settles it.
 * `createPanel` records the four cycle events in the shared `events` array, whose order the tests
 * compare.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { BaseObject } from '../class/BaseObject.ts';
import { Deferred } from '../deferred/Deferred.ts';
import { Component, type ComponentConfig } from './Component.ts';

class Panel extends Component {
  step: Deferred | undefined;

  /**
   * The base step has run by the time the chain waits for `step`, so only `_afterShow` and
   * `AfterShow` are held back. Without a `step`, the chain goes on at once.
   */
  override _doShow(args: object): unknown {
    super._doShow(args);
    return this.step;
  }
}

const events: string[] = [];

function createPanel(config: Partial<ComponentConfig> = {}): Panel {
  const element = document.createElement('div');
  // It has to start hidden, since `show` rejects at once for an element that is shown.
  element.style.display = 'none';
  document.body.append(element);
  const panel = new Panel({ cfg_dom_node: element, ...config });
  for (const name of ['BeforeShow', 'AfterShow', 'BeforeHide', 'AfterHide']) {
    panel.on(name, () => events.push(name));
  }
  return panel;
}

beforeEach(() => {
  document.body.replaceChildren();
  // Emptied in place, because the handlers push to this same array.
  events.length = 0;
});

/**
 * Reads the reason without awaiting, which works because a settled deferred calls its handlers
 * synchronously. The result stays undefined if the deferred is pending or resolved.
 */
function reasonOf(deferred: Deferred): unknown {
  let reason: unknown;
  deferred.otherwise((error) => {
    reason = error;
  });
  return reason;
}

test('shows and hides synchronously when no step takes time', () => {
  const panel = createPanel();
  expect(panel.componentId).toMatch(/^ravelin_\d+$/);
  expect(panel.el.id).toBe(panel.componentId);
  expect(panel.show().isResolved()).toBe(true);
  expect(panel.isShown()).toBe(true);
  const args = {};
  expect(reasonOf(panel.show(args))).toBe(args);
  panel.hide();
  expect(panel.isShown()).toBe(false);
  expect(events).toEqual(['BeforeShow', 'AfterShow', 'BeforeHide', 'AfterHide']);
});

test('hiding while it opens ends hidden, and the late steps never run', () => {
  const panel = createPanel();
  panel.step = new Deferred();
  const showing = panel.show();
  expect(panel.hide().isResolved()).toBe(true);
  // Comes after `hide` has cancelled the showing, so `AfterShow` must be missing from the events.
  panel.step.resolve();
  expect(reasonOf(showing)).toEqual({ fromHide: 1 });
  expect(panel.isShown()).toBe(false);
  expect(events).toEqual(['BeforeShow', 'BeforeHide', 'AfterHide']);
});

test('a handler of BeforeShow can hide it again', () => {
  const panel = createPanel();
  // Runs in the middle of the showing's own chain. `show` stores the deferred before it starts the
  // chain, so `hide` finds it here and can cancel it before `_doShow`.
  panel.on('BeforeShow', () => panel.hide());
  panel.show();
  expect(panel.isShown()).toBe(false);
  expect(events).not.toContain('AfterShow');
});

test('handlers for one showing are gone after it, however it ends', () => {
  const panel = createPanel();
  const handler = vi.fn();
  // A single function and an array are both accepted for a name.
  const args = { onForShow: { AfterShow: handler, AfterHide: [handler] } };
  panel.show(args);
  panel.hide();
  expect(handler).toHaveBeenCalledTimes(2);

  // The showing now fails before `AfterShow`, which must unbind both handlers at once. The count
  // therefore stays at 2 even though `hide` still fires `AfterHide`.
  panel.step = Deferred.createRejectedDeferred();
  panel.show(args);
  panel.hide();
  expect(handler).toHaveBeenCalledTimes(2);
  panel.step = undefined;
  panel.show();
  panel.hide();
  expect(handler).toHaveBeenCalledTimes(2);
});

test('disposes its children, its listeners and a showing that is not done', () => {
  const panel = createPanel({ cfg_remove_on_dispose: 1 });
  const { el } = panel;
  const child = panel.registerChild(new BaseObject() as BaseObject & { componentId?: string });
  expect(panel.getChild(child.componentId)).toBe(child);
  const onClick = vi.fn();
  panel.on('click', onClick);
  el.click();
  panel.step = new Deferred();
  const showing = panel.show();
  panel.dispose();
  // Resolving the step after disposal must not continue the cycle, so `BeforeShow` remains the
  // only event.
  panel.step.resolve();
  el.click();
  expect(onClick).toHaveBeenCalledOnce();
  expect(reasonOf(showing)).toEqual({ reason: 'DISPOSE_REJECT' });
  expect(events).toEqual(['BeforeShow']);
  expect(child.objectDisposed).toBe(true);
  expect(el.isConnected).toBe(false);
  expect(panel.show().isRejected()).toBe(true);
});

test('only shown children are resized', () => {
  const panel = createPanel();
  const [shown, hidden] = [createPanel(), createPanel()];
  panel.registerChild(shown).show();
  panel.registerChild(hidden);
  const resized = vi.fn();
  for (const child of [shown, hidden]) child.resizeComponent = () => resized(child);
  panel.resizeComponent();
  expect(resized.mock.calls).toEqual([[shown]]);
});

test('needs an element', () => {
  // `Panel` sets no `className`, so the message carries the inherited one.
  expect(() => new Panel({ cfg_dom_node: null })).toThrow('Component , DOM element not exist');
});
