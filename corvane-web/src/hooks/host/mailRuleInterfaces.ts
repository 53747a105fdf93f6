import type { BasicError } from 'corvane-err-utils';
import type { ReactiveModel } from 'corvane-utils';

type RuleListModel<Rule> = Pick<
  ReactiveModel<unknown, { rules: readonly Rule[]; isLoading: boolean; error?: BasicError }>,
  'value' | 'isComplete' | 'onUpdate' | 'onComplete'
> & { reload: () => unknown };

type FilterRule = {
  id: string;
  name: string;
  enabled?: boolean;
  conditions: unknown;
  actions: { setTags?: readonly string[]; autoForward?: readonly string[] };
};

type UserMessageRule = { id: string; displayName: string; actions: { markAsImportance?: boolean } };

/** The older generation of mail rules, with its dialogs. */
export type FilterRulesInterface = {
  getListRM: () => RuleListModel<FilterRule>;
  showDetail: (rule: Pick<FilterRule, 'actions' | 'conditions'>) => void;
  create: (preset: Partial<FilterRule>) => void;
};

/** The newer generation of mail rules, with its editor. */
export type UserMessageRulesInterface = {
  getListRM: () => RuleListModel<UserMessageRule>;
  edit: (ruleId: string) => void;
  create: (preset: Partial<UserMessageRule>) => void;
};
