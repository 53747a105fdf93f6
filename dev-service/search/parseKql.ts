/*
 * Parses query text in two steps: `tokenize` cuts it into symbols and finished restrictions, then
 * nested functions build the tree by recursive descent. `parseOr` reaches `parseTerm` through two
 * chains, which gives AND its precedence over OR, and a parenthesis leads back to `parseOr`. These
 * functions share `position`, which only moves forward. Input that does not fit ends in a thrown
 * `invalidQuery`.
 */
import { ServiceRefusal } from '../ServiceRefusal.ts';

export type KqlOperator = '=' | ':' | '<' | '<=' | '>' | '>=';

export interface KqlRestriction {
  kind: 'restriction';
  property: string;
  operator: KqlOperator;
  value: string;
}

export type KqlNode =
  KqlRestriction | { kind: 'NOT'; operand: KqlNode } | { kind: 'AND' | 'OR'; operands: KqlNode[] };

type Token = KqlRestriction | '(' | ')' | 'AND' | 'OR' | 'NOT';

/**
 * Limits the recursion here and in whatever walks the tree. Each NOT counts as a level, as does
 * each parenthesis.
 */
const maxDepth = 32;
/**
 * The lookahead keeps a property that merely begins with such a word, as in `ORigin=x`, from being
 * split.
 */
const symbolPattern = /\s*([()]|(?:AND|OR|NOT)(?=[\s(]))/y;
/**
 * The two-character operators come first; otherwise `size<=5` would be read as `<` with the value
 * "=5". An empty value must be quoted.
 */
const restrictionPattern = /\s*([a-zA-Z]+)(<=|>=|[=:<>])(?:"((?:[^"\\]|\\.)*)"|([^\s()"]+))/sy;

/** Parses the Keyword Query Language. NOT binds tightest, then AND; an empty query matches all. */
export function parseKql(query: string): KqlNode {
  const tokens = tokenize(query.trim());
  if (tokens.length === 0) return { kind: 'AND', operands: [] };
  let position = 0;

  function accept(symbol: Token): boolean {
    const matches = tokens[position] === symbol;
    if (matches) position++;
    return matches;
  }

  function parseChain(kind: 'AND' | 'OR', parseOperand: () => KqlNode): KqlNode {
    const first = parseOperand();
    const operands = [first];
    while (accept(kind)) operands.push(parseOperand());
    // A single operand is returned as it is, so an AND or OR node made here has at least two.
    return operands.length === 1 ? first : { kind, operands };
  }

  function parseOr(depth: number): KqlNode {
    return parseChain('OR', () => parseChain('AND', () => parseTerm(depth)));
  }

  function parseTerm(depth: number): KqlNode {
    if (depth > maxDepth) throw invalidQuery('It is nested too deeply.');
    if (accept('NOT')) return { kind: 'NOT', operand: parseTerm(depth + 1) };
    if (accept('(')) {
      const inner = parseOr(depth + 1);
      if (!accept(')')) throw invalidQuery('A parenthesis is not closed.');
      return inner;
    }
    // At the end of the input the token is `undefined`, so the check below covers that as well as
    // a misplaced symbol.
    const token = tokens[position++];
    if (typeof token !== 'object') throw invalidQuery('A condition is missing.');
    return token;
  }

  const root = parseOr(0);
  // Tokens are left over after `isRead=true size>5` or a surplus closing parenthesis.
  if (position < tokens.length) throw invalidQuery('Conditions must be joined by AND or OR.');
  return root;
}

/**
 * Only creates the refusal; the caller has to throw it.
 */
export function invalidQuery(detail: string): ServiceRefusal {
  return new ServiceRefusal('search.invalidQuery', `The query is not valid. ${detail}`);
}

function tokenize(query: string): Token[] {
  const tokens: Token[] = [];
  let index = 0;
  const read = (pattern: RegExp) => {
    // A failed sticky match resets `lastIndex` to 0, so the place is kept in `index` and set
    // before each try.
    pattern.lastIndex = index;
    const match = pattern.exec(query);
    if (match) index = pattern.lastIndex;
    return match;
  };
  while (index < query.length) {
    const symbol = read(symbolPattern);
    if (symbol) {
      tokens.push(symbol[1] as Token);
      continue;
    }
    const restriction = read(restrictionPattern);
    if (!restriction) throw invalidQuery(`Unexpected input at position ${index}.`);
    const [, property = '', operator, quoted, bare = ''] = restriction;
    // Removes the backslash of each escape, so `\"` gives a quotation mark. `??` keeps a quoted
    // empty value.
    const value = quoted?.replace(/\\(.)/gs, '$1') ?? bare;
    tokens.push({ kind: 'restriction', property, operator: operator as KqlOperator, value });
  }
  return tokens;
}
