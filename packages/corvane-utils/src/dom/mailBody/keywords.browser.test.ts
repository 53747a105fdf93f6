/*
 * Checks in a real browser how keywords are found in an element and shown in two ways: as ranges
 * registered with the engine's CSS highlights, which leave the markup alone, and as `mark`
 * elements around the text. The tests share a `div` that is put into the page before each of them
 * and removed after it. The highlighting tests also look at what is left after `dispose`, because
 * highlights and marks reach beyond the call that made them.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import {
  createHighlightKeywordsObserver,
  createMarkElementHighlightObserver,
  queryRangeByKeywords,
} from './index.ts';

let htmlElement: HTMLElement;

beforeEach(() => {
  htmlElement = document.createElement('div');
  document.body.append(htmlElement);
});

afterEach(() => htmlElement.remove());

describe('keywords', () => {
  // A range turned into a string gives the text it covers, so the expectations can name texts in
  // the order of the result.
  const found = (html: string, keywords: string[], caseSensitive?: boolean) => {
    htmlElement.innerHTML = html;
    return queryRangeByKeywords({ keywords, htmlElement, caseSensitive }).map(String);
  };

  // Ranges come grouped by keyword, not by place: `plan` gives its three hits first, then `B`
  // gives the `b` that stands between them. A dot matches only a dot, so `axb` isn't found.
  it.each([
    ['in the order of the keywords', 'Plan b <i>plan</i> plan', ['plan', 'B'], 'Plan plan plan b'],
    ['literally', 'a.b (a) axb', ['a.b', '(a)'], 'a.b (a)'],
    ['but not an empty one', 'plan', ['', 'plan'], 'plan'],
    ['but not half an emoji', '😀', ['\ud83d'], ''],
    ['but not across elements', 'pl<i>an</i>', ['plan'], ''],
  ])('are found %s', (_how, html, keywords, expected) => {
    expect(found(html, keywords).join(' ')).toBe(expected);
  });

  it('are told apart by case on request', () => {
    expect(found('Plan plan', ['plan'], true)).toEqual(['plan']);
  });
});

it('highlights keywords without touching the markup, also in a frame', async () => {
  const frame = document.createElement('iframe');
  htmlElement.append(frame);
  // A frame has highlights and a head of its own, so both are read from the frame's window and not
  // from the page's.
  const view = frame.contentWindow as (Window & typeof globalThis) | null;
  const body = frame.contentDocument?.body;
  if (!view || !body) throw new Error('The frame has no document.');
  body.innerHTML = '<p>Plan</p>';
  const request = { htmlElement: body, highlightStyle: { color: 'red' } };

  createHighlightKeywordsObserver({ ...request, keywords: [] }).dispose();
  expect(view.document.head.innerHTML).toBe('');

  const { dispose } = createHighlightKeywordsObserver({ ...request, keywords: ['plan'] });
  const [name] = view.CSS.highlights.keys();
  expect(name).toMatch(/^keyword-highlight-\d+-[0-9a-z]{8}$/);
  expect(view.document.head.textContent).toBe(`::highlight(${name}) {color: red;  }`);
  expect(body.innerHTML).toBe('<p>Plan</p>');
  dispose();
  expect(view.CSS.highlights.size).toBe(0);
  expect(view.document.head.innerHTML).toBe('');
});

it('highlights more places than a call takes arguments', () => {
  // One text node of 400,000 characters gives 200,000 ranges; spreading that many into the
  // arguments of one call can exceed the engine's limit.
  htmlElement.textContent = 'ab'.repeat(200_000);
  const { dispose } = createHighlightKeywordsObserver({
    keywords: ['a'],
    htmlElement,
    highlightStyle: {},
  });
  expect([...CSS.highlights.values()].map(({ size }) => size)).toEqual([200_000]);
  dispose();
});

it('marks keywords with elements, again after each change, and leaves no trace', async () => {
  htmlElement.innerHTML = 'mailbox <b>mail</b><textarea>mail</textarea>';
  const before = htmlElement.innerHTML;
  const { dispose } = createMarkElementHighlightObserver({
    keywords: ['mail', 'mailbox', 'box'],
    htmlElement,
    highlightStyle: { backgroundColor: 'rgb(255, 255, 0)' },
  });
  const marked = () => [...htmlElement.querySelectorAll('mark')].map((mark) => mark.textContent);
  expect(marked()).toEqual(['mailbox', 'mail']);
  const [mark] = htmlElement.querySelectorAll('mark');
  expect(mark && getComputedStyle(mark).backgroundColor).toBe('rgb(255, 255, 0)');

  const added = document.createElement('p');
  added.textContent = 'More mail';
  htmlElement.append(added);
  // A mutation observer reports after the running script, so the new mark has to be waited for.
  await expect.poll(marked).toEqual(['mailbox', 'mail', 'mail']);

  dispose();
  expect(htmlElement.innerHTML).toBe(`${before}<p>More mail</p>`);
  // Equal `innerHTML` would not show a text left in pieces; the first node holding all of `mailbox
  // ` does.
  expect(htmlElement.firstChild?.textContent).toBe('mailbox ');
  expect(document.head.innerHTML).not.toContain('data-keyword-highlight');
});
