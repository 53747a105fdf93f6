import type { BasicError } from 'corvane-err-utils';
import type { ReactNode } from 'react';

/** Where a feature can render a view inside another feature's, and the props that it gets there. */
export interface ViewPlaces {
  /** The user's own rules, for the dialog that says what counts as important mail. */
  'mail.importantRules': ImportantRulesProps;
}

/** Where a feature can add a command to another feature's menu, and what the command acts on. */
export interface CommandPlaces {
  /** The menus of an open mail, also inside a conversation. */
  'mail.menu': { mailId: string };
}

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

/** The view renders the dialogs that it opens beside its children. */
export type ImportantRulesProps = { children: (rules: CustomRuleResource) => ReactNode };
