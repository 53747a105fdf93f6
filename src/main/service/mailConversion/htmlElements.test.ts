/*
 * Checks that parsing cuts deep nesting short, yet reads a long mail of many small, badly nested
 * elements throughout.
 */
import { expect, it } from 'vitest';
import { descendantsOf, parseHtml } from './htmlElements.ts';

const countElements = (html: string) => [...descendantsOf(parseHtml(html))].length;

it('stops at excessive nesting, but parses all of a long mail', () => {
  expect(countElements('<div>'.repeat(10_000))).toBeLessThan(4000);
  expect(countElements('<p><b><i>a</b></i>'.repeat(10_000))).toBeGreaterThan(30_000);
});
