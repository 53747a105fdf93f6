import { convertMailboxToDisplayString, type MailBox } from 'corvane-spec';
import type { ReactNode } from 'react';

/** One suggestion: the mailboxes that it stands for, and how it looks. */
export interface MailboxSuggestion {
  mailboxes: readonly MailBox[];
  label: ReactNode;
  /** What a screen reader says; the mailboxes unless given. */
  text?: string;
}

/** Where an address input gets its suggestions from. */
export interface SuggestionSource {
  query: (keyword: string) => Promise<readonly MailboxSuggestion[]>;
  /** Renders only the suggestions up to those in view. */
  virtual?: boolean;
  /** Estimated height of a suggestion in pixels, for the virtual list. */
  itemHeight?: number;
  /** Stands above the suggestions. */
  header?: ReactNode;
}

/** The options of the list; a screen reader reads their values out. */
export function toOptions(suggestions: readonly MailboxSuggestion[]) {
  const values = new Set<string>();
  return suggestions.flatMap(({ mailboxes, label, text }) => {
    const value = text ?? mailboxes.map(convertMailboxToDisplayString).join(', ');
    if (values.has(value)) return [];
    values.add(value);
    return { value, label, mailboxes };
  });
}
