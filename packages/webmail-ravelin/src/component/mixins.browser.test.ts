/*
 * Runs the component mixins, and the helpers that go with them, against real elements in a browser
 * page, because the results depend on layout, event bubbling and native animations. The tests
 * share one document and window, so the body is emptied before each test and real timers come back
 * after it. Where behaviour depends on a delay, fake timers are installed before the component is
 * shown or the event is sent, and the clock is then moved by hand. Deferreds settle synchronously,
 * which is why results are checked right after a call, without awaiting.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createClass } from '../class/createClass.ts';
import { Deferred } from '../deferred/Deferred.ts';
import { AutoResizeHandler } from './AutoResizeHandler.ts';
import { bindEscKeyHide } from './bindEscKeyHide.ts';
import { ClickHandler } from './ClickHandler.ts';
import { Component, type ComponentConfig } from './Component.ts';
import { calcPosition } from './calcPosition.ts';
import {
  AutoHideClickHandler,
  OutsideClickHandler,
  type OutsideClickMembers,
} from './OutsideClickHandler.ts';
import { Center, Position, type PositionMembers } from './Position.ts';
import { TargetLoading } from './TargetLoading.ts';
import { TriggerToggle } from './TriggerToggle.ts';

/**
 * The element is attached at once, since layout and bubbling up to the document both need that. It
 * starts hidden unless a style is passed; an empty style gives a visible block.
 */
function createElement(style = 'display: none', parent: HTMLElement = document.body) {
  const element = document.createElement('div');
  element.style.cssText = style;
  parent.append(element);
  return element;
}

/**
 * Sends only a mousedown, without the mouseup and click of a real press. It has to bubble, or a
 * listener on the document would miss a press on an element.
 */
function press(target: EventTarget): void {
  target.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
}

beforeEach(() => document.body.replaceChildren());
// Also runs after a failed test, so that a fake clock never carries over into the next one.
afterEach(() => void vi.useRealTimers());

describe('a press outside', () => {
  class Layer extends createClass({ Extends: Component, Implements: [OutsideClickHandler] }) {
    /**
     * Only widens the type of the config, so that the options of the mixin can be passed along
     * with those of the component.
     */
    constructor(config: ComponentConfig & OutsideClickMembers) {
      super(config);
    }
  }

  test('is handled once, unless every press counts', () => {
    vi.useFakeTimers();
    // Two presses on the body follow once the layer listens: with 0 only the first counts, with 1
    // both do.
    for (const [isEvery, count] of [
      [0, 1],
      [1, 2],
    ] as const) {
      const onPress = vi.fn();
      const layer = new Layer({
        cfg_dom_node: createElement(),
        cfg_outside_click_handler: onPress,
        cfg_outside_multi_trigger: isEvery,
      });
      layer.show();
      // Listening starts from a timer, not inside `show`. This press comes before that timer has
      // run, so it must not count.
      press(document.body);
      expect(onPress).not.toHaveBeenCalled();
      vi.runAllTimers();
      // A press inside the layer is not an outside press and adds nothing to the count.
      press(layer.el);
      press(document.body);
      press(document.body);
      expect(onPress).toHaveBeenCalledTimes(count);
      layer.hide();
      // Hiding ends the listening, even with the setting under which every press counts.
      press(document.body);
      expect(onPress).toHaveBeenCalledTimes(count);
    }
  });

  test('leaves no listener behind after an early hide or disposal', () => {
    vi.useFakeTimers();
    // The spy is in place before the first `show`, so it sees any listener added to the document.
    // Both `hide` and `dispose` come while the timer that would add one is still waiting, and each
    // has to cancel it: running all timers afterwards must add nothing.
    const listen = vi.spyOn(document, 'addEventListener');
    const layer = new Layer({ cfg_dom_node: createElement() });
    layer.show();
    layer.hide();
    layer.show();
    layer.dispose();
    vi.runAllTimers();
    expect(listen).not.toHaveBeenCalled();
    listen.mockRestore();
  });

  test('hides the component', () => {
    vi.useFakeTimers();
    class Popup extends createClass({ Extends: Component, Implements: [AutoHideClickHandler] }) {}
    const popup = new Popup({ cfg_dom_node: createElement() });
    const onHide = vi.fn();
    popup.on('AfterHide', onHide);
    popup.show();
    vi.runAllTimers();
    press(document.body);
    expect(popup.isShown()).toBe(false);
    // The first argument of the first call is the event record. It tells handlers that a press
    // outside caused the hiding.
    expect(onHide.mock.calls[0]?.[0]).toEqual({ fromOutside: 1 });
  });
});

test('clicks go to the component that they happen in', () => {
  const clicks: string[] = [];
  class Clickable extends createClass({ Extends: Component, Implements: [ClickHandler] }) {
    override domClickHandler(value: string): void {
      clicks.push(`${this.el.className} ${value}`);
    }
  }
  const outer = createElement('');
  outer.className = 'outer';
  outer.innerHTML =
    '<p _clk="open"><b></b></p><i></i><div class="inner"><u _clk="close"></u></div>';
  // The components are nested: the inner root lies within the outer one, so a click in it bubbles
  // through both.
  new Clickable({ cfg_dom_node: outer });
  new Clickable({ cfg_dom_node: outer.querySelector<HTMLElement>('.inner') });
  // The `b` has no `_clk` itself and gets "open" from the paragraph around it. The `i` finds no
  // value, so nothing is called. The `u` is handled by the inner component alone, although its
  // click also reaches the outer element.
  for (const selector of ['b', 'i', 'u']) outer.querySelector<HTMLElement>(selector)?.click();
  expect(clicks).toEqual(['outer open', 'inner close']);
});

test('Escape hides the component', () => {
  const component = new Component({ cfg_dom_node: createElement() });
  bindEscKeyHide(component);
  const events: string[] = [];
  component.on('EscKeyHide', () => void events.push('EscKeyHide'));
  component.on('AfterHide', () => void events.push('AfterHide'));
  component.show();
  const dispatch = (type: string, init: KeyboardEventInit) =>
    component.el.dispatchEvent(new KeyboardEvent(type, { code: 'Escape', ...init }));
  // The input method's suggestions close first.
  dispatch('keydown', { keyCode: 229, isComposing: true });
  // This keyup looks like a plain Escape, but its keydown belonged to the input method (key code
  // 229), so the component has to stay open. A keyup alone is therefore not enough to hide it.
  dispatch('keyup', { keyCode: 27 });
  expect(events).toEqual([]);
  dispatch('keydown', { keyCode: 27 });
  dispatch('keyup', { keyCode: 27 });
  expect(events).toEqual(['EscKeyHide', 'AfterHide']);
});

test('only a long wait shows that something is loading', () => {
  vi.useFakeTimers();
  const el = createElement();
  const loading = new TargetLoading({ cfg_target: el });
  // The first wait ends after 150 ms, before the limit of 200. If its timer survived, it would
  // show the element 50 ms into the second wait, and the check at 199 ms would fail.
  const [short, long] = [new Deferred(), new Deferred()];
  loading.processDeferred(short);
  vi.advanceTimersByTime(150);
  short.resolve();
  loading.processDeferred(long);
  vi.advanceTimersByTime(199);
  expect(el.style.display).toBe('none');
  vi.advanceTimersByTime(1);
  expect(el.style.display).toBe('');
  // A rejection has to end the display just as a resolution does.
  long.reject();
  expect(el.style.display).toBe('none');
});

test('a burst of resizes is handled once', () => {
  vi.useFakeTimers();
  const onResize = vi.fn();
  class Resizable extends createClass({ Implements: [AutoResizeHandler] }) {
    override resizeHandler(): void {
      onResize();
    }
  }
  const host = new Resizable();
  for (let count = 0; count < 5; count += 1) {
    window.dispatchEvent(new Event('resize'));
    vi.advanceTimersByTime(10);
  }
  // The events came at 0, 10, 20, 30 and 40 ms and the clock is at 50, so the last one is only 10
  // ms old. The next step makes it 50 ms old, and by then the single call is due.
  expect(onResize).not.toHaveBeenCalled();
  vi.advanceTimersByTime(40);
  expect(onResize).toHaveBeenCalledOnce();
  window.dispatchEvent(new Event('resize'));
  // Disposal drops the call that the last resize left waiting.
  host.dispose();
  vi.runAllTimers();
  expect(onResize).toHaveBeenCalledOnce();
});

describe('placing', () => {
  class Placed extends createClass({ Extends: Component, Implements: [Position] }) {
    constructor(config: ComponentConfig & Partial<PositionMembers>) {
      super(config);
    }
  }

  test('happens before the component is seen, and a failure leaves it hidden', () => {
    const placing = new Deferred();
    const el = createElement('display: none; width: 50px; height: 20px');
    // A `function`, not an arrow, because the handler reads the component from `this`. A width of
    // 50 instead of 0 proves that the element is already laid out and can be measured, while its
    // visibility still hides it.
    const place = vi.fn(function (this: Component): Deferred<unknown> {
      expect([this.el.offsetWidth, getComputedStyle(this.el).visibility]).toEqual([50, 'hidden']);
      return placing;
    });
    const component = new Placed({ cfg_dom_node: el, cfg_fix_position_handler: place });
    const showing = component.show();
    expect(showing.isFulfilled()).toBe(false);
    // The rejection runs through `show` synchronously: the element is hidden again and the
    // temporary visibility is gone.
    placing.reject('no room');
    expect(showing.isRejected()).toBe(true);
    expect([el.style.display, el.style.visibility]).toEqual(['none', '']);

    place.mockImplementation(() => Deferred.createResolvedDeferred());
    component.show();
    expect([component.isShown(), el.style.visibility]).toEqual([true, '']);
    component.hide();
    // With placing switched off, `show` skips the handler. The count stays at two: the failed
    // showing and the successful one.
    component.setAllowFixPosition(0);
    component.show();
    expect(place).toHaveBeenCalledTimes(2);
  });

  test('in the middle of the window', () => {
    class Dialog extends createClass({ Extends: Component, Implements: [Center] }) {}
    // Taller than the window on purpose: centring would give a negative top and put the start of
    // the dialog out of reach, so the top stops at 0.
    const el = createElement('display: none; position: absolute; width: 100px; height: 9999px');
    new Dialog({ cfg_dom_node: el }).show();
    const { clientWidth } = document.documentElement;
    expect([el.style.left, el.style.top]).toEqual([`${(clientWidth - 100) / 2}px`, '0px']);
  });

  test('finds a side with room', () => {
    const container = createElement('position: relative; width: 300px; height: 200px');
    const layerNode = createElement('display: none; width: 100px; height: 60px', container);
    // Each call adds another target. They are positioned absolutely, so earlier ones don't move
    // later ones.
    const targetAt = (left: number, top: number) =>
      createElement(
        `position: absolute; width: 40px; height: 20px; left: ${left}px; top: ${top}px`,
        container,
      );
    const place = (left: number, top: number, args: object = {}) =>
      calcPosition({ layerNode, container, alignTarget: targetAt(left, top), ...args });

    // Below the target: 10 + 20 + 8 = 38. In the next case the layer would end at 190 + 60 = 250,
    // past the container's 200, so it goes above: 170 - 60 = 110.
    expect(place(10, 10, { verticalSpacing: 8 })).toEqual({ left: 10, top: 38 });
    expect(place(10, 170)).toEqual({ left: 10, top: 110 });
    expect(place(10, 10, { direction: 'NORTH' })).toEqual({ left: 10, top: 30 });
    // 250 + 100 would pass the right edge at 300, so left moves back to 200. With right edges in
    // line, left is 150 + 40 - 100 = 90.
    expect(place(250, 10)).toEqual({ left: 200, top: 30 });
    expect(place(150, 10, { align: 'RIGHT' })).toEqual({ left: 90, top: 30 });
    // Beside the target, left is 10 + 40 = 50, and top moves up from 170 to 200 - 60 = 140. With
    // no room on the right, the layer goes to the other side: 250 - 100 = 150.
    expect(place(10, 170, { direction: 'EAST' })).toEqual({ left: 50, top: 140 });
    expect(place(250, 10, { direction: 'EAST' })).toEqual({ left: 150, top: 10 });
    const customLeftFunc = ({ targetLeft = 0, targetWidth = 0 }) => targetLeft + targetWidth + 2;
    expect(place(10, 10, { customLeftFunc })).toEqual({ left: 52, top: 30 });
    expect(calcPosition({ layerNode, left: 5, top: 5, customLeftFunc })).toEqual({
      left: 7,
      top: 5,
    });
    // Without a container or target, explicit coordinates are kept even far outside the window.
    expect(calcPosition({ layerNode, top: -10000, left: -10000 })).toEqual({
      left: -10000,
      top: -10000,
    });
    expect([layerNode.style.display, layerNode.style.visibility]).toEqual(['none', '']);
  });
});

test('nothing stays behind after a thousand openings', () => {
  vi.useFakeTimers();
  class Popup extends createClass({
    Extends: Component,
    Implements: [Position, AutoHideClickHandler, ClickHandler, AutoResizeHandler],
  }) {}
  // The order is adding and removing on the document, then the same on the window; each popup
  // accounts for one call of each.
  const counts = [document, window].flatMap((target) => [
    vi.spyOn(target, 'addEventListener'),
    vi.spyOn(target, 'removeEventListener'),
  ]);
  for (let count = 0; count < 1000; count += 1) {
    const popup = new Popup({ cfg_dom_node: createElement(), cfg_remove_on_dispose: 1 });
    bindEscKeyHide(popup);
    popup.show();
    // Without this the listener for outside presses would not be added yet, and its removal would
    // go untested.
    vi.runAllTimers();
    // Odd rounds hide before disposal; even rounds dispose of a popup that is still shown.
    if (count % 2) popup.hide();
    popup.dispose();
  }
  expect(counts.map((spy) => spy.mock.calls.length)).toEqual([1000, 1000, 1000, 1000]);
  expect(vi.getTimerCount()).toBe(0);
  expect(document.body.childElementCount).toBe(0);
  for (const spy of counts) spy.mockRestore();
});

test('a component grows out of its trigger', () => {
  vi.useFakeTimers();
  class Dialog extends createClass({ Extends: Component, Implements: [TriggerToggle] }) {}
  const trigger = createElement('position: absolute; left: 200px; top: 100px');
  const el = createElement('position: absolute; left: 50px; top: 50px; width: 10px; height: 10px');
  const opening = new Dialog({ cfg_dom_node: el }).triggerOpen(trigger);
  const [native] = el.getAnimations();
  // Fake timers don't drive native animations. Pausing holds it at its start, where the element
  // lies at the trigger's corner.
  native?.pause();
  expect(el.getBoundingClientRect()).toMatchObject({ left: 200, top: 100, width: 1 });
  vi.advanceTimersByTime(300);
  expect(opening.isResolved()).toBe(true);
  // A paused animation never finishes by itself, so an empty list shows that it was removed when
  // the time was up.
  expect(el.getAnimations()).toEqual([]);
});
