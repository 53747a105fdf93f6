/*
 * Checks which clicks become records and what those records may contain. Most cases render markup
 * into the page and hand one element straight to `run`, with an instance that listens to nothing.
 * The press test instead lets the plug-in listen on the document and dispatches real events, so it
 * covers the whole way to `tracker.log`. The remaining tests cover element paths, the listening
 * record of a product id, and the plug-in registry.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import type { Core } from '../../core/Core.ts';
import type { Fields } from '../../core/values.ts';
import { ORVIKPluginAutolog, shouldRun } from './autologPlugin.ts';
import { generatePathInfo, generatePathInfoWithDescendant } from './pathInfo.ts';
import { addPlugin, removePlugin } from './registry.ts';
import { run } from './run.ts';
import type { AutologConfig } from './types.ts';

/**
 * The markup has to be in the document: computed styles, inherited `contenteditable` and events
 * that bubble to the document depend on it. Removal at the end of the test keeps one case out of
 * the next one's paths.
 */
function render(html: string): HTMLElement {
  const root = document.createElement('div');
  root.innerHTML = html;
  document.body.append(root);
  onTestFinished(() => root.remove());
  return root;
}

/**
 * With `autoLoad` off no document listener is added, so `run` is the only way in. `getConfig`
 * answers undefined, which leaves the defaults plus `config`.
 */
function createInstance(config: Partial<AutologConfig> = {}) {
  const tracker = { getConfig: () => undefined, log: vi.fn() };
  return ORVIKPluginAutolog(tracker as unknown as Core, { autoLoad: false, ...config });
}

/**
 * `isByManual` stays false, so the `click` setting applies. The throw keeps a wrong selector from
 * passing as a click that was refused.
 */
const logged = (html: string, config?: Partial<AutologConfig>, selector = '.pressed') => {
  const element = render(html).querySelector(selector);
  if (!element) throw new Error('The test has no such element.');
  return run(createInstance(config), element, 'CLK');
};

// Undefined stands for a refused click. With `whole=false` the mark counts only for a press on the
// `<b>` itself, so the `<i>` inside is unmarked and 'auto' refuses it. 'manual' refuses a mark
// that lacks `clk=true`. In the badge case the 3 is removed and the gap it leaves collapses,
// giving 'x y'.
it.each<[string, Partial<AutologConfig>, Fields | undefined]>([
  ['<i class="pressed">x</i>', { click: 'auto' }, undefined],
  ['<b data-autolog="key=save&clk=false"><i class="pressed"/></b>', {}, undefined],
  ['<b data-autolog="key=save&whole=false"><i class="pressed"/></b>', { click: 'auto' }, undefined],
  ['<b data-autolog="key=save"><i class="pressed"/></b>', { click: 'manual' }, undefined],
  [
    `<p data-autolog-container="area"><b data-autolog="key=save&c1=a%20b"><i class="pressed">x</i></b></p>`,
    { click: 'auto' },
    { key: 'save', c1: 'a b', container: 'area', feature: 'custom', logtype: 'CLK' },
  ],
  ['<i class="pressed">x <b class="badge">3</b> y</i>', {}, { text: 'x y' }],
  ['<a><img class="pressed" alt="Logo"></a>', {}, { feature: 'link', text: 'Logo' }],
  ['<img class="pressed" style="cursor:pointer">', {}, { feature: 'icon-button' }],
  ['<input class="pressed" type="submit" value="Go">', {}, { feature: 'button', text: 'Go' }],
])('logs a click on %s', (html, config, expected) => {
  // A partial match, since each record also carries fields such as `className` and
  // `plugin_version`.
  const record = logged(html, config);
  if (expected) expect(record).toMatchObject(expected);
  else expect(record).toBeUndefined();
});

it.each([
  '<input class="pressed" type="password" value="Lisbon">',
  '<input class="pressed" value="Lisbon">',
  '<textarea class="pressed">Lisbon</textarea>',
  '<div class="pressed" contenteditable="true">Lisbon</div>',
  '<div class="pressed"><p contenteditable="true">Lisbon</p></div>',
  '<div contenteditable="true"><p class="pressed">Lisbon</p></div>',
])('never reports what was typed into %s', (html) => {
  // The whole record is searched as JSON, so the typed word fails the test in whichever field it
  // turns up.
  expect(JSON.stringify(logged(html))).not.toContain('Lisbon');
});

// The press on the image restarts at the marked `<li>`, so the image rule never adds the `alt`.
// Under 'auto' the text of the `<li>` isn't read either.
it('takes nothing but the mark of an element that shows a mail', () => {
  const row = '<li data-autolog="key=row"><img class="pressed" alt="Lisbon"><b>Lisbon</b></li>';
  expect(JSON.stringify(logged(row, { click: 'auto' }))).not.toContain('Lisbon');
});

it('logs mouse presses and taps, each once', () => {
  const tracker = { getConfig: () => undefined, log: vi.fn() };
  ORVIKPluginAutolog(tracker as unknown as Core, { click: 'auto' });
  const button = render('<b data-autolog="key=save"><i>x</i></b>').querySelector('i');
  // A `touchend` has no remaining `touches`, only the lifted finger in `changedTouches`. The event
  // is dispatched on the `<i>`, so that is its target whatever the touch itself names.
  const fire = (type: string, pageX: number) => {
    const touch = new Touch({ identifier: 1, target: document.body, pageX });
    const touches = type === 'touchend' ? [] : [touch];
    const init = { bubbles: true, touches, changedTouches: [touch] };
    button?.dispatchEvent(new TouchEvent(type, init));
  };
  // This mark lies in editable content, as in a quoted mail. A press on it must log nothing,
  // although its attribute is valid.
  const quoted = render('<p contenteditable="true"><b data-autolog="key=x&text=Lisbon">x</b></p>');
  for (const pressed of [quoted.querySelector('b'), button]) {
    pressed?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  }
  // The finger moves 2 pixels, from 10 to 12, which still counts as a tap.
  fire('touchstart', 10);
  fire('touchend', 12);
  // What the browser makes up after a tap.
  const capabilities = new (
    globalThis as unknown as { InputDeviceCapabilities: new (init: object) => object }
  ).InputDeviceCapabilities({ firesTouchEvents: true });
  // `firesTouchEvents` tells this mouse press from a real one; without that check the tap before
  // it would be logged twice.
  const madeUp = { bubbles: true, sourceCapabilities: capabilities } as MouseEventInit;
  button?.dispatchEvent(new MouseEvent('mousedown', madeUp));
  // Moving 6 pixels is no tap, so nothing is logged.
  fire('touchstart', 10);
  fire('touchend', 16);
  // Matching an array also compares its length: one call from the mouse press and one from the
  // tap, and none from the other events.
  expect(tracker.log.mock.calls).toMatchObject([
    ['autolog', { key: 'save' }],
    ['autolog', { key: 'save' }],
  ]);
});

it('finds the way to an element', () => {
  const root = render('<section id="s"><p></p><p><b><i></i></b></p></section>');
  const inner = root.querySelector('i');
  const section = root.querySelector('section');
  if (!inner || !section) throw new Error('missing');
  const info = generatePathInfo(inner);
  // `p[2]` has a number because the section holds two paragraphs; `i` and `b` have no sibling of
  // their kind. The steps stop at the id, while the list of elements goes on up to `<html>`.
  expect(info.reversedXPathArray).toEqual(['i', 'b', 'p[2]', '/*[@id="s"]']);
  expect(document.evaluate(info.xpath, document).iterateNext()).toBe(inner);
  expect(info.reversedDOMArray.at(-1)).toBe(document.documentElement);
  expect(generatePathInfoWithDescendant(section, info)).toEqual(generatePathInfo(section));
  // The control named "tagName" makes `form.tagName` return the input instead of a string.
  const form = render('<form><input name="tagName"></form>').querySelector('form');
  expect(form && generatePathInfo(form).reversedTagNameArray[0]).toBe('form');
});

it('listens once for each product, and keeps one plug-in of a name', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const tracker = { getConfig: () => 'webmail-test' } as unknown as Core;
  // The second start is refused with the one expected warning. Stopping clears the entry, so the
  // third start is allowed again.
  expect([shouldRun(tracker, true), shouldRun(tracker, true)]).toEqual([true, false]);
  shouldRun(tracker, false);
  expect(shouldRun(tracker, true)).toBe(true);
  expect(warn).toHaveBeenCalledTimes(1);
  warn.mockRestore();

  const instance = createInstance();
  const names = () => instance.registry.map(({ name }) => name);
  addPlugin(instance, { name: 'own' });
  // The second `own` replaces the first and, being of low priority, goes in front of the built-in
  // plug-in.
  addPlugin(instance, { name: 'own' }, {}, true);
  expect(names()).toEqual(['own', 'built-in']);
  removePlugin(instance, true);
  expect(instance.ruleList).toEqual([]);
});
