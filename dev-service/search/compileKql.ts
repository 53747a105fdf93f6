/*
 * Turns query text into SQL conditions. `parseKql` yields a tree, and `compile` walks it from the
 * root: AND, OR and NOT combine the conditions of their operands, while a restriction is looked up
 * by property and operator in a table of functions that make its condition. Searches for mails and
 * for attachments share this walk and differ only in their table.
 */
import { allOf, anyOf, type Condition, condition, contains, not } from '../mailbox/Condition.ts';
import { attachmentNameContains, bodyContains, hasTag } from '../mailbox/mailQuery.ts';
import { invalidQuery, type KqlNode, type KqlOperator, parseKql } from './parseKql.ts';

type CompileValue = (value: string) => Condition;
/**
 * An operator that is absent here is refused for that property.
 */
type Property = Partial<Record<KqlOperator, CompileValue>>;

const secondMs = 1000;

/**
 * Column names in the conditions come from this table and not from the query. Addresses are put in
 * lower case before they are compared.
 */
const mailProperties: Record<string, Property> = {
  folderId: { '=': equals('folderId') },
  tagId: { '=': hasTag },
  isRead: { '=': isSet('isRead') },
  hasAttachments: { '=': isSet('hasAttachments') },
  date: ordered('date', parseWholeSecond, secondMs),
  size: ordered('size', parseByteCount, 1),
  subject: { '=': equals('subject'), ':': (text) => contains('subject', text) },
  body: { ':': bodyContains },
  attachname: { ':': attachmentNameContains },
  from: { ':': (text) => contains('sender', text) },
  to: { ':': (text) => contains('recipients', text) },
  fromEmail: { '=': (email) => condition('fromEmail = ?', email.toLowerCase()) },
  toEmail: {
    '=': (email) =>
      condition('EXISTS (SELECT 1 FROM json_each(toNames) WHERE key = ?)', email.toLowerCase()),
  },
};

/** In an attachment search a name condition applies to each file, not to its whole mail. */
const attachmentProperties: Record<string, Property> = {
  ...mailProperties,
  attachname: { ':': (text) => contains('fileName', text) },
};

/** Compiles a query to a condition over mails. Its values reach SQLite only as parameters. */
export function compileMailKql(query: string): Condition {
  return compile(parseKql(query), mailProperties);
}

/** Compiles a query to a condition over the rows of `attachmentRows`. */
export function compileAttachmentKql(query: string): Condition {
  return compile(parseKql(query), attachmentProperties);
}

/**
 * Recurses once per level of the tree, whose depth `parseKql` limits.
 */
function compile(node: KqlNode, properties: Record<string, Property>): Condition {
  if (node.kind === 'NOT') return not(compile(node.operand, properties));
  if (node.kind !== 'restriction') {
    const operands = node.operands.map((operand) => compile(operand, properties));
    return node.kind === 'AND' ? allOf(operands) : anyOf(operands);
  }
  // An unknown property and an operator that the property lacks both end as `undefined`, so
  // `size:5` is refused just like a misspelt name.
  const compileValue = properties[node.property]?.[node.operator];
  if (!compileValue) throw invalidQuery(`"${node.property}${node.operator}" is not supported.`);
  return compileValue(node.value);
}

function equals(column: string): CompileValue {
  return (value) => condition(`${column} = ?`, value);
}

function isSet(column: string): CompileValue {
  return (value) => {
    // Other spellings such as "1" or "TRUE" are refused rather than taken as false.
    if (value !== 'true' && value !== 'false') throw invalidQuery(`${value} is not a boolean.`);
    // A literal, because SQLite cannot match a partial index against a parameter.
    return condition(`${column} = ${value === 'true' ? 1 : 0}`);
  };
}

/** Compares at the granularity `step`: a date equals every instant within its second. */
function ordered(column: string, parse: (value: string) => number, step: number): Property {
  // The five operators need just these two half-open bounds. With a step of 1000, a date `>`
  // 10:00:00 becomes `>=` 10:00:01.000, so a mail of 10:00:00.500 is not later than that second
  // but equal to it. With a step of 1, a size `<=` 100 becomes `<` 101.
  const from = (value: number) => condition(`${column} >= ?`, value);
  const below = (value: number) => condition(`${column} < ?`, value);
  return {
    '>=': (value) => from(parse(value)),
    '>': (value) => from(parse(value) + step),
    '<': (value) => below(parse(value)),
    '<=': (value) => below(parse(value) + step),
    '=': (value) => allOf([from(parse(value)), below(parse(value) + step)]),
  };
}

/**
 * Fractions of a second and other time zones are refused. `ordered` adds a whole second to the
 * result, which covers the named second only if the value is its very start.
 */
function parseWholeSecond(value: string): number {
  const time = /T\d\d:\d\d:\d\dZ$/.test(value) ? Date.parse(value) : Number.NaN;
  if (Number.isNaN(time)) throw invalidQuery(`${value} is not a UTC time in whole seconds.`);
  return time;
}

/**
 * Takes digits only. `Number` alone would also accept an empty string, signs, fractions and
 * exponents.
 */
function parseByteCount(value: string): number {
  if (!/^\d+$/.test(value)) throw invalidQuery(`${value} is not a size.`);
  return Number(value);
}
