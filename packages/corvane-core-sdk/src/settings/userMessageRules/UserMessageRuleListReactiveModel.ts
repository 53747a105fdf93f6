import type { UserMessageRule } from 'corvane-request-routes';
import { moveRule, upsertRule } from '../ruleOrder.ts';
import { type SettingsDeps, SettingsModel } from '../SettingsModel.ts';

/** The second-generation rules in processing order. */
export class UserMessageRuleListReactiveModel extends SettingsModel<{
  rules: readonly UserMessageRule[];
}> {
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
      UserMessageRuleMove: ({ ruleId, direction }) =>
        this.commit({ rules: moveRule(this.value.rules, ruleId, direction) }),
    });
  }
}
