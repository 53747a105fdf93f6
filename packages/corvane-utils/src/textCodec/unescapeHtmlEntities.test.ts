/*
 * Checks that unescaping undoes escaping, and that a decoded ampersand is not read again as the
 * start of another reference.
 */
import { expect, it } from 'vitest';
import { escapeHtmlEntities } from '../mailText/escapeHtmlEntities.ts';
import { unescapeHtmlEntities } from './index.ts';

it('turns back escaped text, each reference once', () => {
  const text = `<a title="it's">&lt;&amp;nbsp;</a>`;
  expect(unescapeHtmlEntities(escapeHtmlEntities(text))).toBe(text);
  expect(unescapeHtmlEntities('&nbsp;&amp;lt;')).toBe('&nbsp;&lt;');
});
