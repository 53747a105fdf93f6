/*
 * Pins the depth at which `withoutNestedStyles` gives up the markup, checking only whether the
 * result differs from the input.
 */
import { expect, it } from 'vitest';
import { withoutNestedStyles } from './withoutNestedStyles.ts';

// Nine open brackets exceed the limit of eight; those in text, `href` or `title` do not count.
it.each([
  [`<p style="color:${'color-mix(in srgb,red,'.repeat(9)}">`, true],
  [`<p style="color:${"color-mix('>',".repeat(9)}">`, true],
  [`<p title='>' style = '${'(\n">"'.repeat(9)}'>`, true],
  [`<p style="color:${'color-mix&lpar;red,'.repeat(9)}">`, true],
  [`<STYLE>${'a{'.repeat(9)}`, true],
  [`${'<p style="width:calc(1px)">('.repeat(9)}`, false],
  [`<p style="color:${'color-mix(in srgb,red,'.repeat(8)}">`, false],
  [`${'('.repeat(99)}<a href="?a=1&b=2&c&d&e&f&g&h&i&j" title="((((((((((">`, false],
])('removes the tags where styles nest too deep: %j', (html, isRemoved) => {
  expect(withoutNestedStyles(html) !== html).toBe(isRemoved);
});
