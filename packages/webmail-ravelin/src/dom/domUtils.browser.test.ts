/*
 * Checks the DOM helpers against a real browser: searching, editing, listener bookkeeping, styles
 * and positions across a frame. Each test builds its own small tree in an emptied body through
 * build, which returns the first inserted element. Sizes and offsets come from inline styles, so
 * the expected numbers can be worked out by hand.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import * as domUtils from './domUtils.ts';

beforeEach(() => document.body.replaceChildren());

function build(html: string): HTMLElement {
  return domUtils.append(document.body, html);
}

test('finds elements', () => {
  // The nested b tells a search among children from one among all descendants, and the bare text
  // is a node that sibling searches have to skip.
  const root = build(
    `<div><p id="a"></p><section><p id="b"></p></section>text<p id="c"></p></div>`,
  );
  const ids = (selector: string) => domUtils.find(root, selector, true).map(({ id }) => id);
  expect(ids('p')).toEqual(['a', 'b', 'c']);
  expect(ids('> p')).toEqual(['a', 'c']);
  expect(domUtils.find(root, 'p:last')?.id).toBe('c');
  expect(domUtils.find(root, 'p:first')?.id).toBe('a');
  expect(domUtils.find(root, 'table')).toBeNull();
  const b = domUtils.find(root, '#b') as HTMLElement;
  expect(domUtils.findSelfOrParents(b, 'div', root)).toBe(root);
  // The walk ends at the given root, so body is out of reach although it is an ancestor.
  expect(domUtils.findSelfOrParents(b, 'body', root)).toBeNull();
  expect(domUtils.findParents(b, () => true, true).slice(0, 2)).toEqual([b.parentNode, root]);
  expect(domUtils.findPrevAll(domUtils.find(root, '#c') as Node, 'p')?.id).toBe('a');
  const a = domUtils.find(root, '#a') as Node;
  // The section that holds b is the only element between a and c.
  expect(domUtils.findNextUntil(a, '#c')).toEqual([b.parentNode]);
});

test('changes the document', () => {
  // A row parsed inside a div would lose its tags, so this shows that the markup is parsed without
  // such a context.
  const row = domUtils.append(build('<table><tbody></tbody></table>'), '<tr><td>1</td></tr>');
  expect(row.tagName).toBe('TR');
  const item = build('<b>bold</b>');
  expect(domUtils.wrap(item, '<div class="w"></div>').outerHTML).toBe(
    '<div class="w"><b>bold</b></div>',
  );
  // The wrapper now holds the item, so removing it but keeping its children leaves the bare text
  // there.
  domUtils.remove(item, true);
  expect(domUtils.find(document, '.w')?.innerHTML).toBe('bold');
});

test('keeps track of listeners', () => {
  const element = build('<div></div>');
  const [first, second] = [vi.fn(), vi.fn()];
  domUtils.bind(element, 'click custom', first);
  domUtils.bind(element, 'click', second);
  // An undefined listener must remove nothing, so both still count the next click.
  domUtils.unbindByFunc(element, 'click', undefined);
  element.click();
  domUtils.unbind(element, 'click', first);
  element.click();
  domUtils.trigger(element, 'custom');
  domUtils.unbind(element);
  element.click();
  // The first listener counts one click and the custom event, the second counts two clicks. The
  // click after the last unbind reaches neither.
  expect([first, second].map((listener) => listener.mock.calls.length)).toEqual([2, 2]);
  const once = vi.fn();
  domUtils.bindOnce(element, ' click ', once);
  element.click();
  element.click();
  // Two clicks give one call, and that call gets no arguments, not even the event.
  expect(once.mock.calls).toEqual([[]]);
  // Spaces around a single event name are accepted above, but two names are refused.
  expect(() => domUtils.bindOnce(element, 'click focus', once)).toThrow('unsupport');
});

test('styles and sizes', () => {
  const element = build(
    '<div class="x" style="width: 100px; padding: 5px 10px; border: 2px solid; height: 20px"></div>',
  );
  expect(domUtils.getWidth(element)).toBe(100);
  // The content's 100 plus 2 × 10 padding and 2 × 2 border make 124.
  expect(domUtils.getOuterWidth(element)).toBe(124);
  expect(domUtils.getBoxModel(element, 'padding', 1)).toBe(20);
  // A plain number becomes pixels for the width but stays bare for opacity and zIndex.
  domUtils.setStyles(element, { width: 50, opacity: 0.5, borderTopWidth: '', zIndex: 3 });
  expect(element.style).toMatchObject({ width: '50px', opacity: '0.5', zIndex: '3' });
  domUtils.hide(element);
  expect(domUtils.isShown(element)).toBe(false);
  domUtils.show(element);
  expect(domUtils.isShown(element)).toBe(true);
  // A CSS inch has 96 pixels and 72 points, so 12pt is 16px. Relative units and keywords pass
  // through unchanged.
  expect(['12pt', '1in', '2em', 'auto'].map(domUtils.transUnitToPx)).toEqual([
    '16px',
    '96px',
    '2em',
    'auto',
  ]);
  expect(['-webkit-center', 'start', 'justify'].map(domUtils.transTextAlign)).toEqual([
    'center',
    'left',
    'justify',
  ]);
});

test('finds the place of an element in a frame', () => {
  const container = build('<div style="position: absolute; left: 30px; top: 40px"></div>');
  const frame = domUtils.append(container, '<iframe style="border: 3px solid"></iframe>');
  const inner = (frame as HTMLIFrameElement).contentDocument as Document;
  const target = domUtils.append(inner.body, '<p style="position: absolute; margin: 0">text</p>');
  domUtils.setStyles(target, { left: 7, top: 9 });
  // The frame's border of 3 plus 7 and 9 inside it gives 10 and 12. Without a container, its own
  // 30 and 40 are added as well.
  expect(domUtils.getPosition(target, container)).toEqual({ left: 10, top: 12 });
  expect(domUtils.getPosition(target)).toEqual({ left: 40, top: 52 });

  const pressAt = (view: Window | null) =>
    domUtils.fixEventPosition(new MouseEvent('mousedown', { view, clientX: 1, clientY: 2 }));
  // The frame's content begins at 33 and 43, and the press adds 1 and 2. A press in the top window
  // needs no shift.
  expect(pressAt(inner.defaultView)).toEqual({ left: 34, top: 45 });
  expect(pressAt(window)).toEqual({ left: 1, top: 2 });
});
