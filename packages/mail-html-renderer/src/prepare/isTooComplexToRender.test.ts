/*
 * Repeats a piece of HTML 20,000 times after an optional start, and expects the check to tell
 * input that nests ever deeper from input that is merely long.
 */
import { expect, it } from 'vitest';
import { isTooComplexToRender } from './isTooComplexToRender.ts';

it.each([
  ['behind what only looks like a comment', '<textarea><!--</textarea>', '<div>'],
  ['with end tags that are only text', '', '<div><style></div></style>'],
  ['of alternating list items', '', '<li><dd>'],
  ['of cells in SVG', '<svg>', '<td>'],
  ['in the style element of an SVG', '<svg><style>', '<g>'],
])('recognises deep nesting %s', (_name, start, step) => {
  expect(isTooComplexToRender(start + step.repeat(20_000))).toBe(true);
});

// These stay flat: each new `<li>` closes the `<p>` and the `<li>` before it, for example.
it.each([
  ['paragraphs and items without end tags', '', '<p>a<br><li>b'],
  ['conditional comments', '', '<!--[if mso]><table><tr><td><![endif]--><div>a</div>'],
  ['lines after an icon', '<svg><title>Logo</title><path d="M0 0"/></svg>', 'a<br>'],
  ['style elements', '', '<style>a { color: red }</style>'],
])('accepts many %s', (_name, start, step) => {
  expect(isTooComplexToRender(start + step.repeat(20_000))).toBe(false);
});
