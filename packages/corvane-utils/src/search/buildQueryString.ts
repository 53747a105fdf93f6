import { removeMsFromISODateString } from '../time/index.ts';
import {
  isLogicalExpression,
  type LogicalExpression,
  PropertyOperatorsMap,
  type PropertyRestriction,
  type QueryExpression,
  type QueryValue,
} from './queryExpression.ts';

/** Writes one condition as the service's mail query reads it. */
export function buildPropertyRestrictionQueryString(restriction: PropertyRestriction): string {
  const { property, operator, value } = restriction;
  return property + PropertyOperatorsMap[operator] + writeValue(value);
}

/** Writes joined conditions as the service's mail query reads them. */
export function buildLogicalExpressionQueryString(expression: LogicalExpression): string {
  if (expression.operator === 'NOT') return `NOT ${writeOperand(expression.expression)}`;
  return expression.expressions.map(writeOperand).join(` ${expression.operator} `);
}

/** Escapes a text that stands between double quotes in a query, so that it can't end them. */
export function escapeStringValue(text: string): string {
  return text.replace(/["\\]/g, '\\$&');
}

function writeOperand(operand: QueryExpression): string {
  return isLogicalExpression(operand)
    ? `(${buildLogicalExpressionQueryString(operand)})`
    : buildPropertyRestrictionQueryString(operand);
}

function writeValue(value: QueryValue): string {
  if (value instanceof Date) return removeMsFromISODateString(value.toISOString());
  return typeof value === 'string' ? `"${escapeStringValue(value)}"` : String(value);
}
