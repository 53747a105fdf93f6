import { parseAst } from 'rolldown/parseAst';

/** What takes the user away from what they are doing. */
const intrusiveCall = new RegExp(
  `^(?:${[
    'focus|select|selectPeople|downloadFile|show',
    'show(?:Modal|Mail|Event|Calendar|People)\\w*',
    'open\\w*(?:Tab|Window|Popup|Link|Page|Compose|Search|Setting|Event|Mail|Editor|Dialog|Modal)\\w*',
    '(?:navigate|print|forward|reply|quickReply|startCompose|sendAgain|goTo|jumpTo)\\w*',
  ].join('|')})$`,
);
/** What a function asks between the wait and that. */
const guards = /^(?:isAwaited|waitForTypingPause|isFocusFree|isTextField|hasFocus)$/;
/** Waits for the user, who is there when it ends, or for less than a frame. */
const question =
  /^(?:(?:confirm|ask|select|verify)\w*|validate(?:Identity|LoginPassword)|waitForTypingPause|yield)$/;

/** Files that may do it, and why. */
const exceptions: Readonly<Record<string, string>> = {
  'modules/compose/tabs/mailMergeTab.ts': 'opens in the background',
  'modules/shell/appInterface/createComposeOperations.ts': 'waits for a single task at most',
  'modules/shell/tabs/initTabControllerV2.ts': 'a link in another program was clicked',
};
const pageCode = /^(?:corvane-web\/src|src\/renderer)\/(?!.*(?:\.test\.|\/testing\/))/;

interface Node {
  type: string;
  start: number;
  [field: string]: unknown;
}

const isNode = (value: unknown): value is Node =>
  typeof value === 'object' && value !== null && 'type' in value && 'start' in value;

function listChildren(node: Node): Node[] {
  return Object.values(node)
    .flatMap((value): unknown[] => (Array.isArray(value) ? value : [value]))
    .filter(isNode);
}

const isFunction = ({ type }: Node) => /Function/.test(type) && !/^TS/.test(type);

function getCalledName({ type, callee }: Node): string | undefined {
  if (type !== 'CallExpression' || !isNode(callee)) return undefined;
  const name = callee.type === 'MemberExpression' ? callee.property : callee;
  return isNode(name) && typeof name.name === 'string' ? name.name : undefined;
}

function isWait({ type, argument }: Node): boolean {
  if (type !== 'AwaitExpression') return false;
  return !(isNode(argument) && question.test(getCalledName(argument) ?? ''));
}

/** The calls of a function's own body, in their order, and where it waits. */
function listSteps(node: Node): { name: string; start: number }[] {
  const inner = listChildren(node).flatMap((child) => (isFunction(child) ? [] : listSteps(child)));
  // Nothing follows a wait that is returned.
  if (node.type === 'ReturnStatement') {
    return inner.slice(0, inner.findLastIndex(({ name }) => name !== 'await') + 1);
  }
  const name = isWait(node) ? 'await' : getCalledName(node);
  return name ? [...inner, { name, start: node.start }] : inner;
}

function listFunctions(node: Node): Node[] {
  return [...(isFunction(node) ? [node] : []), ...listChildren(node).flatMap(listFunctions)];
}

/** The callbacks of promises, which have waited before they begin. */
function listCallbacks(node: Node): Node[] {
  const { arguments: values } = node;
  const own = getCalledName(node) === 'then' && Array.isArray(values) ? values.filter(isNode) : [];
  return [...own.filter(isFunction), ...listChildren(node).flatMap(listCallbacks)];
}

/**
 * Returns the lines where a function that has waited opens, focuses or selects something without
 * asking whether the user is still there.
 */
export function findLateEffects(file: string, source: string): { line: number; name: string }[] {
  if (!pageCode.test(file) || file.replace(/^corvane-web\/src\//, '') in exceptions) return [];
  const program = parseAst(source, { lang: file.endsWith('x') ? 'tsx' : 'ts' });
  if (!isNode(program)) return [];
  const callbacks = new Set(listCallbacks(program));
  return listFunctions(program).flatMap((owner) => {
    let isLate = callbacks.has(owner);
    return listSteps(owner).flatMap(({ name, start }) => {
      if (name === 'await') isLate = true;
      if (guards.test(name)) isLate = false;
      const isFound = isLate && intrusiveCall.test(name);
      return isFound ? [{ name, line: source.slice(0, start).split('\n').length }] : [];
    });
  });
}
