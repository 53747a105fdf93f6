/*
 * Checks the query text that the builder's expressions produce, from single conditions to nested
 * ones.
 */
import { expect, it } from 'vitest';
import { buildLogicalExpressionQueryString, createTypeSafeMsKql } from './index.ts';

const kql = createTypeSafeMsKql<{ isRead: boolean; date: Date; subject: string; size: number }>();
const unread = kql.equal('isRead', false);
const large = kql.greaterThanOrEqual('size', 1.5e6);

// Covers the cases that change a value's text: dates lose their milliseconds, quotes and
// backslashes are escaped, and 1.5e6 is written out in full. Only nested joins get parentheses.
it.each([
  [unread, 'isRead=false'],
  [kql.lessThan('date', new Date('2024-03-05T08:09:10.250Z')), 'date<2024-03-05T08:09:10Z'],
  [kql.contain('subject', 'a "b" OR \\'), 'subject:"a \\"b\\" OR \\\\"'],
  [kql.and(unread, kql.or(large, unread)), 'isRead=false AND (size>=1500000 OR isRead=false)'],
  [kql.or(unread), 'isRead=false'],
  [kql.and(), ''],
])('writes a query for the service, case %#', (expression, query) => {
  expect(kql.buildQueryString(expression)).toBe(query);
});

// Without the parentheses, NOT would stand before isRead alone.
it('negates a joined condition as a whole', () => {
  const expression = kql.and(unread, large);
  expect(buildLogicalExpressionQueryString({ operator: 'NOT', expression })).toBe(
    'NOT (isRead=false AND size>=1500000)',
  );
});
