import { moveRule, upsertRule } from '../ruleOrder.ts';
import { type SettingsDeps, SettingsModel } from '../SettingsModel.ts';
import type { SavedMailFilterRule } from './MailFilterRule.ts';
import { convertRpcMailFilterRuleToMailFilterRule } from './mailFilterRuleWire.ts';

/** The rules in processing order. */
export class MailFilterRuleListReactiveModel extends SettingsModel<{
  rules: readonly SavedMailFilterRule[];
}> {
  constructor(deps: SettingsDeps) {
    super(deps, {
      initial: { rules: [] },
      async fetch() {
        const response = await deps.requestClient.request('SettingsGetMailFilterRules', {});
        return response.applyOnOk(({ filters = [] }) => ({
          rules: filters
            .map(convertRpcMailFilterRuleToMailFilterRule)
            .filter((rule): rule is SavedMailFilterRule => rule.id !== undefined),
        }));
      },
    });
    this.follow({
      MailFilterRuleAddOrUpdate: ({ rule }) => {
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
      MailFilterRuleMove: ({ filterId, direction }) =>
        this.commit({ rules: moveRule(this.value.rules, filterId, direction) }),
    });
  }
}
