/*
 * Sends HTML through the content model and back in a real browser, and compares what a reader
 * would see. One group of cases measures the place and look of each text before and after the
 * conversion; the other compares the plain text, to check which white space survives. Both go
 * through `passThroughModel`, and only the first needs `readWords`, which puts the HTML into the
 * live page.
 */
import { parseInertHtml } from 'corvane-utils/dom';
import { contentModelToDom, createModelToDomContext } from 'roosterjs-content-model-dom';
import { expect, it, onTestFinished } from 'vitest';
import { createModelToDomOptions } from '../pipeline/conversionOptions.ts';
import { htmlToContentModel } from '../pipeline/editorContent.ts';

/**
 * Renders into the body of a separate document, so the test page stays untouched until the
 * resulting HTML is measured.
 */
function passThroughModel(html: string): string {
  const { body } = document.implementation.createHTMLDocument();
  const context = createModelToDomContext(undefined, createModelToDomOptions([], true));
  contentModelToDom(document, body, htmlToContentModel(html, undefined, [], true), context);
  return body.innerHTML;
}

/** The place and look of each word, as a reader sees them. */
function readWords(html: string) {
  // The element has to be in the live document, as a detached one has no layout and each rectangle
  // would be zero.
  const page = document.body.appendChild(document.createElement('div'));
  // Registered before anything can fail, so a failed test leaves no element behind for the next
  // one.
  onTestFinished(() => page.remove());
  // A fixed width and font give percentages and line breaks the same basis in each measurement.
  page.style.cssText = 'position: absolute; top: 0; left: 0; width: 600px; font: 16px/1.5 Arial';
  page.innerHTML = html;
  const texts = document.createTreeWalker(page, NodeFilter.SHOW_TEXT);
  const words: object[] = [];
  while (texts.nextNode()) {
    const range = new Range();
    // A range is used because a text node has no rectangle of its own.
    range.selectNodeContents(texts.currentNode);
    const { x, y, width } = range.getBoundingClientRect();
    const { color, fontWeight, textTransform } = getComputedStyle(
      range.startContainer.parentElement ?? page,
    );
    const text = texts.currentNode.nodeValue?.trim();
    // Rounding to whole pixels ignores fractions that do not show.
    const place = [x, y, width].map(Math.round);
    // Nodes of white space alone are left out, so the conversion may add or drop them.
    if (text) words.push({ text, place, color, fontWeight, textTransform });
  }
  return words;
}

/**
 * Two of these fit side by side only without white space between them. In the centered box of
 * 400px on the 600px page, "One" starts at 100 and "Two" at 300.
 */
const column = (text: string) =>
  `<div style="display:inline-block;width:50%;vertical-align:top">${text}</div>`;

it.each([
  ['columns', `<div style="max-width:400px;margin:0 auto">${column('One')}${column('Two')}</div>`],
  [
    'floats',
    '<div style="float:left;width:90px">A</div><div>B</div><div style="clear:both"></div><p>C</p>',
  ],
  [
    'a centered table',
    '<center style="color:#fff"><b>Sale</b><table width="200"><tr><td>Buy</td></tr></table></center>',
  ],
  [
    'a cell without padding',
    '<table cellspacing="0"><tr><td style="padding:0">A</td><td style="padding:0 9px">B</td></tr></table>',
  ],
  [
    'sections',
    '<section style="color:red"><header style="font-weight:bold">Head</header>Body</section>',
  ],
  [
    'a button',
    '<p>Go <span style="display:inline-block;padding:4px 20px;background:#000;color:#fff">now</span></p>',
  ],
  [
    'relative sizes',
    '<div style="font-size:20px">a <small>b</small> <font size="+2">c</font></div>',
  ],
  [
    'coloured links',
    '<p style="background:#07c"><a href="https://a.example"><b><font color="#ffffff">a</font></b> <small style="color:red">b</small></a></p>',
  ],
  [
    'links in the colour of the text around them',
    '<h2 style="color:red"><a href="https://a.example" style="color:inherit">a</a></h2><p><a href="https://b.example" style="color:inherit"><b>b</b></a></p>',
  ],
  [
    'a caption and a legend',
    '<table width="100%"><caption>Prices</caption><tr><td>A</td></tr></table><legend style="padding:0">B</legend>C',
  ],
  ['capitals', '<p style="text-transform:uppercase">upper <b>case</b></p>'],
])('keeps %s in their place, however often a draft is opened', (_name, html) => {
  const original = readWords(html);
  const once = passThroughModel(html);
  expect(readWords(once)).toEqual(original);
  // Two more passes, three in total, reveal changes that add up each time a draft is saved and
  // opened.
  expect(readWords(passThroughModel(passThroughModel(once)))).toEqual(original);
});

/**
 * 90,000 characters, all of which must collapse into the single space between "Much" and "white".
 */
const gap = '\n  '.repeat(30_000);
it.each([
  ['<style>.a{white-space:pre-wrap}</style><p class="a">See <a>this</a>\nBye</p>', 'See this\nBye'],
  ['<p style="white-space-collapse:preserve">See  <a>this</a></p>', 'See\u00a0 this'],
  ['<p>See <span style="display:inline-block">this\n</span>\nBye</p>', 'See this Bye'],
  [`<p>\n  Much${gap}white <b>\n space </b>\n</p>`, 'Much white space'],
])('keeps only the white space that shows', (html, shown) => {
  expect(parseInertHtml(passThroughModel(html)).body.textContent).toBe(shown);
});
