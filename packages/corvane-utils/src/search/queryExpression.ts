/** The symbol that stands between a property and its value in the Keyword Query Language. */
export const PropertyOperatorsMap = {
  equal: '=',
  contain: ':',
  greaterThan: '>',
  greaterThanOrEqual: '>=',
  lessThan: '<',
  lessThanOrEqual: '<=',
} as const;

export type PropertyOperator = keyof typeof PropertyOperatorsMap;

export type QueryValue = Date | boolean | number | string;

/** One condition on one property of a mail. */
export interface PropertyRestriction {
  property: string;
  operator: PropertyOperator;
  value: QueryValue;
}

/** Conditions joined by a Boolean operator. */
export type LogicalExpression =
  | { operator: 'NOT'; expression: QueryExpression }
  | { operator: 'AND' | 'OR'; expressions: QueryExpression[] };

export type QueryExpression = PropertyRestriction | LogicalExpression;

/** Tells a logical expression from a property restriction. */
export function isLogicalExpression(expression: QueryExpression): expression is LogicalExpression {
  return !('property' in expression);
}
