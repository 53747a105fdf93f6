/*
 * Checks the frame templates by parsing the strings they return and looking at the resulting DOM,
 * so a value that breaks out of its place shows up as an extra element or a changed property. Most
 * cases go from template to `parse` to assertions; exact strings are compared where even an
 * omitted attribute matters. The last test loads the mail style sheet into a live iframe instead,
 * because it needs computed styles.
 */
import { expect, test } from 'vitest';
import { mailBodyFrameSheet } from '../styles/mailBodyFrameSheet.ts';
import { editableFrameDocTpl, frameDocTpl, iframeTpl, nodePreviewTpl } from './frames.ts';
import { runtime } from './runtime.ts';

/**
 * Holds both kinds of quotes, angle brackets and an ampersand, so one string probes element text
 * and attributes in either quoting.
 */
const hostile = `"'><img src=x onerror="alert(1)">&`;

function parse(html: string): Document {
  return new DOMParser().parseFromString(html, 'text/html');
}

test('escapes values for elements and attributes', () => {
  const html = `<p title="${runtime.escape(hostile)}" lang='${runtime.escape(hostile)}'>${runtime.escape(hostile)}</p>`;
  const { body } = parse(html);
  expect(body.childElementCount).toBe(1);
  expect(body.firstElementChild).toMatchObject({
    title: hostile,
    lang: hostile,
    textContent: hostile,
  });
  // Zero is a real value and becomes '0'; only null and undefined become empty. `map` also passes
  // an index, which `escape` ignores.
  expect([null, undefined, 0].map(runtime.escape)).toEqual(['', '', '0']);
});

test('an iframe element', () => {
  expect(iframeTpl()).toBe(
    '<iframe class="e_iframe" frameBorder="0" allowTransparency="true"></iframe>',
  );
  const values = { iframeCls: 'a b', iframeName: hostile, iframeStyle: hostile, scroll: 0 };
  const frame = parse(iframeTpl(values)).querySelector('iframe');
  expect(frame).toMatchObject({ className: 'e_iframe a b', name: hostile, scrolling: 'no' });
  expect(iframeTpl({ scroll: '' })).not.toContain('scrolling');
});

test('documents for frames', () => {
  const editable = editableFrameDocTpl({
    contentEditable: true,
    bodyStyle: 'color: red',
    styleContent: 'a > b {}',
    stylePath: '/x.css?"',
    extraHeadContent: '<base href="/">',
  });
  const { head, body } = parse(editable);
  expect(body.contentEditable).toBe('true');
  // The exact match also shows that no line break got into the body after the marker.
  expect(body.innerHTML).toBe('<div id="body_initialized"></div>');
  // Order counts: the linked sheet comes after the inline styles, so it wins between rules of
  // equal weight.
  expect([...head.children].map(({ tagName }) => tagName)).toEqual([
    'META',
    'STYLE',
    'LINK',
    'BASE',
  ]);
  expect(head.querySelector('style')?.textContent).toBe('a > b {}');
  expect(editableFrameDocTpl({ contentEditable: false })).not.toContain('contentEditable');

  const mail = frameDocTpl({ headContent: '<base>', stylePath: '/x.css', bodyContent: '<p>1</p>' });
  expect([...parse(mail).head.children].map(({ tagName }) => tagName)).toEqual([
    'META',
    'BASE',
    'LINK',
  ]);
  expect(mail).toContain('<body><p>1</p></body>');
  expect(parse(nodePreviewTpl()).querySelector('b')).toMatchObject({ title: 'Close' });
});

test('nothing in an unselectable part of a mail can be selected', () => {
  const frame = document.createElement('iframe');
  frame.srcdoc = '';
  document.body.append(frame);
  const inner = frame.contentDocument as Document;
  inner.head.innerHTML = `<style>${mailBodyFrameSheet}</style>`;
  // The inline `user-select: text` is deliberate: the sheet's rule has to win even over a style
  // that the mail itself sets.
  inner.body.innerHTML =
    '<div class="e_unselectable"><p style="user-select: text">text</p></div><pre>long</pre>';
  const styleOf = (selector: string) =>
    getComputedStyle(inner.querySelector(selector) as HTMLElement);
  expect(styleOf('p').userSelect).toBe('none');
  expect(styleOf('pre').whiteSpace).toBe('pre-wrap');
  expect(styleOf('body').fontSize).toBe('14px');
  frame.remove();
});
