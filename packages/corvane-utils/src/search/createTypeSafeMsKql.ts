/*
 * Builds query expressions as plain objects, which can be nested freely and become text only in
 * buildQueryString. The type parameter exists at compile time alone; nothing checks property names
 * or values at run time.
 */
import {
  buildLogicalExpressionQueryString,
  buildPropertyRestrictionQueryString,
} from './buildQueryString.ts';
import {
  isLogicalExpression,
  type PropertyOperator,
  type PropertyRestriction,
  type QueryExpression,
  type QueryValue,
} from './queryExpression.ts';

/** Makes a builder of mail queries that knows the properties and the type of each one's value. */
export function createTypeSafeMsKql<Properties extends Record<keyof Properties, QueryValue>>() {
  // Name is inferred from the property argument and fixes the type of value: where size is a
  // number, equal('size', 'big') does not compile.
  const restrict =
    (operator: PropertyOperator) =>
    <Name extends keyof Properties & string>(
      property: Name,
      value: Properties[Name],
    ): PropertyRestriction => ({ property, operator, value });
  // Keeps the order of its arguments; an empty list is written as an empty text.
  const join =
    (operator: 'AND' | 'OR') =>
    (...expressions: QueryExpression[]): QueryExpression => ({ operator, expressions });

  return {
    equal: restrict('equal'),
    contain: restrict('contain'),
    greaterThan: restrict('greaterThan'),
    greaterThanOrEqual: restrict('greaterThanOrEqual'),
    lessThan: restrict('lessThan'),
    lessThanOrEqual: restrict('lessThanOrEqual'),
    and: join('AND'),
    or: join('OR'),
    /** The text of a whole query. */
    buildQueryString: (expression: QueryExpression): string =>
      isLogicalExpression(expression)
        ? buildLogicalExpressionQueryString(expression)
        : buildPropertyRestrictionQueryString(expression),
  };
}
