/*
 * Holds the first-generation mail filter rules in the order the service lists them, and keeps them
 * current by applying the events of the rule operations to its own list. Most changes need no new
 * request, because the events carry the saved rule, the removed ids or the new status. Moving a
 * rule is the one write that starts here, and it emits its own event.
 */
import type { RuleMoveDirection } from 'corvane-request-routes';
import { RuleListModel } from '../RuleListModel.ts';
import { upsertRule } from '../ruleOrder.ts';
import type { SettingsDeps } from '../SettingsModel.ts';
import type { SavedMailFilterRule } from './MailFilterRule.ts';
import { convertRpcMailFilterRuleToMailFilterRule } from './mailFilterRuleWire.ts';

export class MailFilterRuleListReactiveModel extends RuleListModel<SavedMailFilterRule> {
  constructor(deps: SettingsDeps) {
    super(deps, {
      initial: { rules: [] },
      async fetch() {
        const response = await deps.requestClient.request('SettingsGetMailFilterRules', {});
        // A rule without an id could be neither updated nor removed by the events below, so it is
        // left out.
        return response.applyOnOk(({ filters = [] }) => ({
          rules: filters
            .map(convertRpcMailFilterRuleToMailFilterRule)
            .filter((rule): rule is SavedMailFilterRule => rule.id !== undefined),
        }));
      },
    });
    this.follow({
      MailFilterRuleAddOrUpdate: ({ rule }) => {
        // Committed before any refresh, so the change shows without waiting for the service.
        this.commit({ rules: upsertRule(this.value.rules, rule) });
        // Only the service knows which targets have confirmed.
        if (rule.actions.autoForwardTargets?.length) this.refresh();
      },
      MailFilterRulesRemove: ({ ids }) =>
        this.commit({ rules: this.value.rules.filter(({ id }) => !ids.includes(id)) }),
      MailFilterRuleStatusUpdate: ({ filterId, enabled }) =>
        this.commit({
          rules: this.value.rules.map((rule) =>
            rule.id === filterId ? { ...rule, enabled } : rule,
          ),
        }),
    });
  }

  /**
   * The event carries the direction as given, while the request needs it in lower case.
   */
  move(move: { filterId: string; direction: RuleMoveDirection }) {
    const { requestClient, globalEventBus } = this.deps;
    return this.moveInTurn(
      { ...move, id: move.filterId },
      () =>
        requestClient.request('SettingsMoveMailFilterRule', {
          ...move,
          direction: move.direction === 'UP' ? 'up' : 'down',
        }),
      () => globalEventBus.emit('MailFilterRuleMove', move),
    );
  }
}
