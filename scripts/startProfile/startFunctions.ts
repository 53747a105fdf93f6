import { createHash } from 'node:crypto';
import { type ESTree, parseSync, Visitor } from 'rolldown/utils';

/** Enough to tell functions apart, and little enough to outlive most changes. */
const printedLength = 60;

interface ScriptFunction {
  /** Where its parameters begin, as V8 counts. */
  start: number;
  /** Stays the same in the next build, although the minifier renames variables. */
  fingerprint: string;
}

/** The functions of a minified script, in their order. */
export function listFunctions(code: string): ScriptFunction[] {
  const starts: number[] = [];
  const add = (node: ESTree.Function | ESTree.ArrowFunctionExpression): void => {
    const isArrow = node.type === 'ArrowFunctionExpression';
    starts.push(isArrow ? node.start : code.indexOf('(', node.id?.end ?? node.start));
  };
  const visitor = new Visitor({
    FunctionDeclaration: add,
    FunctionExpression: add,
    ArrowFunctionExpression: add,
  });
  visitor.visit(parseSync('script.js', code).program);
  return starts
    .toSorted((a, b) => a - b)
    .map((start) => ({ start, fingerprint: takeFingerprint(code, start) }));
}

function takeFingerprint(code: string, start: number): string {
  const text = code.slice(start, start + 4 * printedLength);
  const withoutVariables = text.replace(/(?<![.\w$])[\w$]{1,3}(?![\w$])/g, '');
  const printed = withoutVariables.slice(0, printedLength);
  return createHash('md5').update(printed).digest('base64url').slice(0, 4);
}

const digits = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';

/**
 * The comment for a script's first line that has V8 compile the given functions together with the
 * script. It holds their distances from each other, encoded as in source maps.
 */
export function writeCompileHint(starts: readonly number[]): string {
  const distances = starts.map((start, index) => start - (starts[index - 1] ?? 0));
  return `//# functionsCalledOnLoad=${distances.map(encode).join('')}\n`;
}

function encode(distance: number): string {
  let text = '';
  // The lowest bit is the sign, which no distance has.
  for (let rest = distance * 2; ; rest >>>= 5) {
    if (rest < 32) return text + digits[rest];
    text += digits[32 + (rest & 31)];
  }
}
