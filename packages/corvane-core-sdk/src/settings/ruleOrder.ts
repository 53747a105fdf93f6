import type { RuleMoveDirection } from 'corvane-request-routes';

/** Replaces the rule with the same id, or appends a new one. */
export function upsertRule<Rule extends { id: string }>(
  rules: readonly Rule[],
  rule: Rule,
): Rule[] {
  const index = rules.findIndex(({ id }) => id === rule.id);
  return index < 0 ? [...rules, rule] : rules.with(index, rule);
}

export function moveRule<Rule extends { id: string }>(
  rules: readonly Rule[],
  ruleId: string,
  direction: RuleMoveDirection,
): readonly Rule[] {
  const from = rules.findIndex(({ id }) => id === ruleId);
  const to = from + (direction === 'UP' ? -1 : 1);
  const [rule, neighbour] = [rules[from], rules[to]];
  return rule && neighbour ? rules.with(from, neighbour).with(to, rule) : rules;
}
