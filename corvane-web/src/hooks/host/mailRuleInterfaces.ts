import type { IUserProfile } from 'corvane-core-sdk';
import type { BasicError } from 'corvane-err-utils';
import type { ComponentType, ReactNode } from 'react';

/** The user's own rules that mark mail as important. */
export interface CustomRuleResource {
  isLoading: boolean;
  /** The label of each row's button. */
  actionLabel: string;
  error?: BasicError;
  reload?: () => unknown;
  rules: readonly { id: string; name: string; onEdit: () => void }[];
  onAdd: () => void;
}

export type ImportantRulesProps = { children: (rules: CustomRuleResource) => ReactNode };

/** Whose mail a new rule is for. */
export type RuleSender = Pick<IUserProfile, 'displayEmail' | 'displayName'>;

/**
 * The rule editors use mail's pickers, so mail gets these lazy components from the host instead of
 * importing them. Each renders the dialogs that it opens.
 */
export interface MailRuleViews {
  ImportantFilterRules: ComponentType<ImportantRulesProps>;
  ImportantMessageRules: ComponentType<ImportantRulesProps>;
}
