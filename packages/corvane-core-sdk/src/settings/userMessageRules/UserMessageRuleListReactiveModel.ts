import type { RuleMoveDirection, UserMessageRule } from 'corvane-request-routes';
import { RuleListModel } from '../RuleListModel.ts';
import { upsertRule } from '../ruleOrder.ts';
import type { SettingsDeps } from '../SettingsModel.ts';

/** The second-generation rules. */
export class UserMessageRuleListReactiveModel extends RuleListModel<UserMessageRule> {
  constructor(deps: SettingsDeps) {
    super(deps, {
      initial: { rules: [] },
      async fetch() {
        const response = await deps.requestClient.request('SettingsGetUserMessageRules', {});
        return response.applyOnOk(({ rules = [] }) => ({ rules }));
      },
    });
    this.follow({
      UserMessageRuleAddOrUpdate: ({ rule }) =>
        this.commit({ rules: upsertRule(this.value.rules, rule) }),
      UserMessageRulesRemove: ({ ruleIds }) =>
        this.commit({ rules: this.value.rules.filter(({ id }) => !ruleIds.includes(id)) }),
      UserMessageRuleStatusUpdate: ({ ruleId, isEnabled }) =>
        this.commit({
          rules: this.value.rules.map((rule) =>
            rule.id === ruleId ? { ...rule, isEnabled } : rule,
          ),
        }),
    });
  }

  move(move: { ruleId: string; direction: RuleMoveDirection }) {
    const { requestClient, globalEventBus } = this.deps;
    return this.moveInTurn(
      { ...move, id: move.ruleId },
      () => requestClient.request('SettingsMoveUserMessageRule', move),
      () => globalEventBus.emit('UserMessageRuleMove', move),
    );
  }
}
