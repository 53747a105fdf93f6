/*
 * Checks a node against the rules of a schema and reports the first breach as an error object, or
 * removes the offending node when that is the chosen repair. `validateRules` runs the checks of
 * one rule in a fixed order and stops at the first that fails. Checks on children, parents and
 * siblings call it again for the other node and pass the result through `derive`, which changes
 * the prefix of the code and the nodes that the error names. `defaultNormalize` later picks the
 * node to remove by that prefix, so the codes and the order of its tests belong together.
 */
import {
  Block,
  Document,
  Element,
  Inline,
  type Node,
  removeNodeByKey,
  Text,
} from '../model/index.ts';
import type { EngineController, Kind, Rule, RuleError, RuleOrRules } from './Plugin.ts';

const kinds = {
  document: Document.isDocument,
  block: Block.isBlock,
  inline: Inline.isInline,
  text: Text.isText,
  element: Element.isElement,
  // A rule of this kind restricts nothing, whatever it is given.
  node: () => true,
} satisfies Record<Kind, (node: unknown) => boolean>;

/**
 * Gives a `klass` function one name to test. Texts and documents are sorted out before `isBlock`
 * is read; whatever is left without that flag counts as inline.
 */
const getKlass = (node: Node) =>
  node instanceof Text
    ? 'text'
    : node instanceof Document
      ? 'document'
      : node.isBlock
        ? 'block'
        : 'inline';

/**
 * `Array.isArray` alone does not narrow a readonly array out of a union, so the predicate states
 * the type.
 */
const isList = (rule: RuleOrRules): rule is readonly RuleOrRules[] => Array.isArray(rule);

/** Returns the first error, or nothing for a valid node. Of a list, one rule has to pass, or `every` one. */
export function validateRules(
  node: Node,
  rule: RuleOrRules,
  rules: readonly Rule[] = [],
  { every = false }: { every?: boolean } = {},
): RuleError | undefined {
  if (!isList(rule)) {
    // `??` goes on only while there is no error, so a node of the wrong type is not reported for
    // its children.
    return (
      validateKlass(node, rule) ??
      validateType(node, rule) ??
      validateFirst(node, rule) ??
      validateLast(node, rule) ??
      validateNodes(node, rule, rules)
    );
  }
  let first: RuleError | undefined;
  for (const each of rule) {
    const error = validateRules(node, each, rules);
    // With `every` an error ends the loop; without it a pass does, and the returned `error` is
    // then undefined. If all alternatives fail, the error of the first is reported. The option is
    // not handed to nested lists, where one pass is enough. An empty list passes in both modes.
    if (every ? error : !error) return error;
    first ??= error;
  }
  return first;
}

export function validateKlass(node: Node, rule: Rule): RuleError | undefined {
  const { klass } = rule;
  if (klass === undefined) return undefined;
  // A function has to return exactly `true`; another truthy value fails. A name missing from
  // `kinds` fails as well.
  const isValid =
    typeof klass === 'function' ? klass(getKlass(node)) === true : kinds[klass]?.(node);
  return isValid ? undefined : { code: 'node_klass_invalid', rule, node };
}

function validateType(node: Node, rule: Rule): RuleError | undefined {
  const { type } = rule;
  if (type === undefined) return undefined;
  const nodeType = node instanceof Element ? node.type : undefined;
  // A text has no type here, so it fails any listed type, while a function gets `undefined` and
  // may still accept it. `flat` lets a rule give one type or a list.
  const isValid =
    typeof type === 'function'
      ? type(nodeType)
      : nodeType !== undefined && [type].flat().includes(nodeType);
  return isValid ? undefined : { code: 'node_type_invalid', rule, node };
}

/** The error of another node, told as one of this node. */
const derive = (error: RuleError, prefix: string, fields: Omit<RuleError, 'code'>): RuleError => ({
  ...error,
  code: error.code.replace('node_', prefix),
  ...fields,
});

/**
 * Passes if the rule says nothing about this edge or there is no child there, so an empty element
 * is not at fault. A `node_type_invalid` of the first child becomes `first_child_type_invalid`
 * with the parent as `node`. A code without `node_`, such as `child_min_invalid` from inside the
 * child, keeps its name.
 */
function validateEdge(
  node: Node,
  rule: Rule,
  name: 'first' | 'last',
  child: Node | undefined,
): RuleError | undefined {
  const edgeRule = rule[name];
  const error = edgeRule && child && validateRules(child, edgeRule);
  return error && derive(error, `${name}_child_`, { rule, node, child });
}

export function validateFirst(node: Node, rule: Rule): RuleError | undefined {
  return validateEdge(node, rule, 'first', node instanceof Element ? node.nodes[0] : undefined);
}

export function validateLast(node: Node, rule: Rule): RuleError | undefined {
  return validateEdge(node, rule, 'last', node instanceof Element ? node.nodes.at(-1) : undefined);
}

/** The first error of `other` under what the child's rules demand of it. */
function validateRelative(
  child: Node,
  other: Node | undefined,
  name: 'parent' | 'previous' | 'next',
  rules: readonly Rule[],
): { error: RuleError; rule: Rule } | undefined {
  // Without a sibling there is nothing to demand: a first child can't break a `previous` rule.
  if (!other) return undefined;
  for (const rule of rules) {
    const relativeRule = rule[name];
    // A rule speaks for the children that its `match` accepts, and for any child if it has none.
    if (!relativeRule || (rule.match && validateRules(child, rule.match))) continue;
    const error = validateRules(other, relativeRule);
    if (error) return { error, rule };
  }
  return undefined;
}

/**
 * The roles are turned around: the checked node becomes `parent` and the child becomes `node`, so
 * the default repair removes the child and not its parent.
 */
export function validateParent(
  node: Node,
  child: Node,
  rules: readonly Rule[],
): RuleError | undefined {
  const failed = validateRelative(child, node, 'parent', rules);
  return (
    failed && derive(failed.error, 'parent_', { rule: failed.rule, parent: node, node: child })
  );
}

export function validatePrevious(
  node: Node,
  child: Node,
  previous: Node | undefined,
  index: number,
  rules: readonly Rule[],
): RuleError | undefined {
  const failed = validateRelative(child, previous, 'previous', rules);
  // A failure implies that the sibling exists; testing it again narrows the type for `fields`.
  if (!failed || !previous) return undefined;
  const fields = { rule: failed.rule, node, child, index, previous };
  return derive(failed.error, 'previous_sibling_', fields);
}

export function validateNext(
  node: Node,
  child: Node,
  next: Node | undefined,
  index: number,
  rules: readonly Rule[],
): RuleError | undefined {
  const failed = validateRelative(child, next, 'next', rules);
  if (!failed || !next) return undefined;
  const fields = { rule: failed.rule, node, child, index, next };
  return derive(failed.error, 'next_sibling_', fields);
}

/** Compares the children with the child rules, each of which takes as many as it can. */
function validateNodes(node: Node, rule: Rule, rules: readonly Rule[]): RuleError | undefined {
  if (!(node instanceof Element)) return undefined;
  const relativeRules = rules.filter(({ parent, previous, next }) => parent || previous || next);
  const groups = rule.nodes;
  if (!groups && relativeRules.length === 0) return undefined;

  // `place` is the group being filled and `count` how many children it has taken so far.
  let place = 0;
  let count = 0;
  const { nodes } = node;
  for (const [index, child] of nodes.entries()) {
    // Most schemas have no such rules, and a document may have thousands of children.
    const error =
      relativeRules.length > 0 &&
      (validateParent(node, child, relativeRules) ??
        validatePrevious(node, child, nodes[index - 1], index, relativeRules) ??
        validateNext(node, child, nodes[index + 1], index, relativeRules));
    if (error) return error;
    if (!groups) continue;

    let failure: RuleError | undefined;
    // Groups are filled from left to right without going back. Take the groups title (max 1) and
    // paragraph, and the children title, paragraph. The title raises `count` to 1. The paragraph
    // then mismatches group 0, whose `min` of 0 is met, so `place` becomes 1, `count` 0, and group
    // 1 takes it.
    for (; place < groups.length; place += 1, count = 0) {
      const { match, min = 0, max = Infinity } = groups[place] ?? {};
      const mismatch = match && validateRules(child, match);
      if (!mismatch && count < max) break;
      failure = mismatch
        ? derive(mismatch, 'child_', { rule, node, child, index })
        : { code: 'child_max_invalid', rule, node, child, index };
      if (count < min) {
        // It may belong to what follows: then something is missing in front of it.
        const isLater = groups
          .slice(place + 1)
          .some((group) => group.match && !validateRules(child, group.match));
        return isLater ? { code: 'child_min_invalid', rule, node, index } : failure;
      }
    }
    // No group took the child. `failure` comes from the last group tried; it is unset only for an
    // empty list of groups, which allows no children at all.
    if (place === groups.length) {
      return failure ?? { code: 'child_unknown', rule, node, child, index };
    }
    count += 1;
  }
  // The current group is judged by `count`, those behind it by 0. After one child, groups with
  // `min` 1 and `min` 2 leave `place` at 0: the first is satisfied, the second fails with 0 < 2.
  const isIncomplete = groups?.some(
    ({ min = 0 }, index) => index >= place && (index === place ? count : 0) < min,
  );
  return isIncomplete ? { code: 'child_min_invalid', rule, node } : undefined;
}

/** Removes what the error is about, and nothing else. */
export function defaultNormalize(controller: EngineController, error: RuleError): void {
  const { code, node, child, previous, next } = error;
  controller.withOpIntent(`ostrand-default-normalize-${code || 'default'}`, () => {
    for (const { key } of getInvalidNodes()) controller.command(removeNodeByKey, key);
  });

  function getInvalidNodes(): readonly Node[] {
    // Sibling errors also carry `child`, so they have to be recognised before `child` is tested,
    // or the wrong node would go.
    if (code.startsWith('previous_sibling_')) return [withEmptyBlock(previous)];
    if (code.startsWith('next_sibling_')) return [withEmptyBlock(next)];
    if (code.startsWith('parent_')) return [node];
    if (child) return [withEmptyBlock(child)];
    // A document that lacks children loses those it has instead of being removed itself; any other
    // node goes as a whole.
    return code === 'child_min_invalid' && node instanceof Document ? node.nodes : [node];
  }

  /** A block can't be without its only text. */
  function withEmptyBlock(invalid: Node = node): Node {
    const isOnlyText = invalid instanceof Text && Block.isBlock(node) && node.nodes.length === 1;
    return isOnlyText ? node : invalid;
  }
}
