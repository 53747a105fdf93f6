/*
 * Runs layers in a real browser and checks how they open, close and are disposed, and how they
 * handle focus, events and rendered content. Each test starts with an empty body and fake timers,
 * so what a layer does some time after `hide()` happens when the test calls `vi.runAllTimers()`.
 * Assertions before that call see a layer that may still be closing, and those after it see the
 * final state. Several tests count the children of the body to find nodes left behind.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createClass } from '../class/createClass.ts';
import { Component, type ComponentConfig } from '../component/Component.ts';
import { Deferred } from '../deferred/Deferred.ts';
import { Dialog } from '../dialog/Dialog.ts';
import { eventTarget } from '../events/eventTarget.ts';
import { ComponentRender } from './ComponentRender.ts';
import { globalLayer } from './globalLayer.ts';
import { InlineLayer } from './InlineLayer.ts';
import { Layer, type LayerConfig } from './Layer.ts';
import { LocalLayer } from './LocalLayer.ts';
import { NeonTips } from './MessageTips.ts';

/**
 * Makes `Chosen` known to the type checker, with a string as the value its handlers get.
 */
declare module '../events/KitEvents.ts' {
  interface KitEvents {
    Chosen: string;
  }
}

class Content extends Component {
  static override className = 'Content';
}

/**
 * Local layers are kept by an owner, which also needs events because `CreateLocalLayer` is fired
 * on it.
 */
class Owner extends createClass({ Implements: [eventTarget, LocalLayer] }) {}

beforeEach(() => {
  document.body.replaceChildren();
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
});

/**
 * Returns the last element of the body, so the markup should have a single root.
 */
function createNode(markup = '<div></div>'): HTMLElement {
  document.body.insertAdjacentHTML('beforeend', markup);
  return document.body.lastElementChild as HTMLElement;
}

test('a layer takes the focus, gives it back and leaves nothing behind', () => {
  const trigger = createNode('<button>Open</button>');
  trigger.focus();
  const layer = new Layer({ cfg_component: { type: Content } });
  layer.show({ trigger });
  expect(document.activeElement).toBe(layer.el);
  expect(layer.getComponent()?.isShown()).toBe(true);

  const nested = new Layer();
  // The trigger lies in the first layer. This makes the second one count as inside it, and it is
  // disposed along with it.
  nested.show({ trigger: layer.getComponent()?.el });
  expect(layer.isInside(nested.el)).toBe(true);
  layer.hide();
  vi.runAllTimers();
  expect(document.activeElement).toBe(trigger);
  expect([layer.objectDisposed, nested.objectDisposed]).toEqual([true, true]);
  // Just the button is left, so the nodes of both layers are gone.
  expect(document.body.childElementCount).toBe(1);
});

test('hiding while it opens ends hidden', () => {
  // `_doShow` reads this variable at each call, so a test can hold back one showing and let a
  // later one through.
  let opening = new Deferred();
  class SlowLayer extends Layer {
    override _doShow(args: object): unknown {
      return opening.then(() => super._doShow(args));
    }
  }
  // As a global layer it survives being hidden, which lets the same object be shown again below.
  const layer = new SlowLayer({ cfg_global_layer: 1 });
  layer.show();
  // The showing still waits for `opening` here. When that resolves, the late `_doShow` must not
  // undo the hiding.
  layer.hide();
  opening.resolve();
  vi.runAllTimers();
  expect(layer.isShown()).toBe(false);
  opening = Deferred.createResolvedDeferred();
  layer.show();
  expect(layer.isShown()).toBe(true);
  layer.dispose();
});

test('handlers on the layer get the events of its component', () => {
  const layer = new Layer({ cfg_component: { type: Content } });
  const heard: unknown[] = [];
  layer.on('Chosen', (value) => heard.push(value));
  layer.show({
    onForShow: {
      Chosen(this: unknown, value) {
        heard.push([value, this === layer.getComponent()]);
      },
      AfterShow: () => heard.push('AfterShow'),
    },
  });
  layer.getComponent()?.fire('Chosen', 'a');
  // `AfterShow` is heard once, although the layer and its component both have that event. For
  // `Chosen`, the handler added with `on` comes first, and the one from `onForShow` has the
  // component as `this`, not the layer.
  expect(heard).toEqual(['AfterShow', 'a', ['a', true]]);
  layer.dispose();
});

test('global layers stay, and local ones are created for each showing', () => {
  const definition = { type: Layer, args: { cfg_class_name: 'first' } as LayerConfig };
  const shared = globalLayer.getGlobalLayer('menu', definition);
  // A living layer with this id wins, and the second definition is ignored.
  expect(globalLayer.getGlobalLayer('menu', { type: Layer })).toBe(shared);
  shared?.show();
  shared?.hide();
  vi.runAllTimers();
  expect(globalLayer.tryGetGlobalLayer('menu')?.objectDisposed).toBe(false);
  // Disposed directly, the layer is still in the map of `globalLayer`. Lookups treat it as absent,
  // and a call with a definition puts a new one in its place.
  shared?.dispose();
  expect(globalLayer.getGlobalLayer('menu')).toBeUndefined();
  expect(globalLayer.getGlobalLayer('menu', definition)?.objectDisposed).toBe(false);
  globalLayer.disposeGlobalLayer('menu');
  expect(globalLayer.getGlobalLayer('menu')).toBeUndefined();

  const owner = new Owner();
  const created = vi.fn();
  owner.on('CreateLocalLayer', created);
  const local = owner.getLocalLayer('menu', definition);
  expect(owner.getLocalLayer('menu', definition)).toBe(local);
  local.show();
  local.hide();
  vi.runAllTimers();
  // Unlike the global layer above, a local one is disposed after hiding, so the next request
  // creates another and `CreateLocalLayer` fires a second time.
  expect(owner.getLocalLayerIfExist('menu')).toBeUndefined();
  const next = owner.getLocalLayer('menu', definition);
  expect(created).toHaveBeenCalledTimes(2);
  owner.dispose();
  expect([local.objectDisposed, next.objectDisposed]).toEqual([true, true]);
});

test('a layer that is still closing is not in the way of the next one', () => {
  const owner = new Owner();
  const definition = { type: Dialog };
  const closing = owner.getLocalLayer<Dialog>('dialog', definition);
  closing.show();
  vi.runAllTimers();
  closing.hide();
  // No timers have run since `hide()`, so the first dialog is still closing when the second is
  // requested.
  const next = owner.getLocalLayer<Dialog>('dialog', definition);
  next.show();
  vi.runAllTimers();
  expect([closing.objectDisposed, next.isShown()]).toEqual([true, true]);
  // The first dialog was disposed after the second had been created, and this must not remove the
  // second from its owner.
  expect(owner.getLocalLayerIfExist('dialog')).toBe(next);
  owner.dispose();
  expect(document.body.childElementCount).toBe(0);
});

test('an inline layer is placed in its container and shows once', () => {
  // The container is positioned, so `top` and `left` of the absolute element count from its
  // corner.
  const container = createNode('<div style="position: relative; height: 200px"><i>x</i></div>');
  const el = createNode('<div style="display: none; position: absolute; width: 10px"></div>');
  container.append(el);
  const layer = new InlineLayer({
    cfg_dom_node: el,
    cfg_inline_container: container,
    cfg_remove_on_dispose: 1,
  });
  layer.show({ top: 20, left: 30 });
  expect([el.style.top, el.style.left, layer.isShown()]).toEqual(['20px', '30px', true]);
  layer.hide();
  vi.runAllTimers();
  // Hiding ends in disposal once the timers have run, and `cfg_remove_on_dispose` then takes the
  // node out of the container.
  expect(el.isConnected).toBe(false);
});

test('content is rendered when its values are there', () => {
  const values = new Deferred<object>();
  class Rendered extends createClass({ Extends: Component, Implements: [ComponentRender] }) {
    constructor(config: ComponentConfig & object) {
      super(config);
    }
  }
  const component = new Rendered({
    cfg_dom_node: createNode(),
    cfg_component_render: ({ a, b }: { a?: string; b?: string } = {}) => `${a} ${b}`,
    cfg_component_render_args: () => values,
  } as ComponentConfig);
  // While the values are pending nothing is rendered, not even the template with its defaults,
  // which would give `undefined undefined`.
  expect(component.el.textContent).toBe('');
  values.resolve({ a: 'one', b: 'two' });
  expect(component.el.textContent).toBe('one two');
  // New values are laid over the earlier ones: `b` becomes `three` and `a` remains `one`.
  component._doRender({ b: 'three' });
  expect(component.el.textContent).toBe('one three');
});

test('a neon tip animates each character until it is disposed', () => {
  const tip = new NeonTips({
    cfg_dom_node: createNode('<div style="display: none"></div>'),
    cfg_component_render_args: { text: 'Four' },
  });
  tip.show();
  const spans = [...tip.el.querySelectorAll('span')];
  expect(spans.map((span) => span.textContent).join('|')).toBe('F|o|u|r');
  expect(spans.every((span) => span.getAnimations().length === 1)).toBe(true);
  tip.dispose();
  // The spans were collected before the disposal, so they can be asked for their animations even
  // if they have left the document.
  expect(spans.some((span) => span.getAnimations().length > 0)).toBe(false);
});
