/*
 * Wires a controlled mailbox input to the contact suggestions and returns its node with a function
 * to focus it. The caller owns the text through `value` and `onChange`, and gets the submitted
 * mailboxes converted to persons.
 */
import {
  ControlledMailBoxInput,
  type ControlledMailBoxInputHandle,
  type ControlledMailBoxInputProps,
} from 'corvane-component';
import { mailBoxToPerson, type Person } from 'corvane-spec';
import { useRef } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useContactSuggestion } from './suggestions/suggestionQueries.ts';
import { useSuggestionSource } from './suggestions/useSuggestionSource.tsx';

/**
 * `onSubmit` is declared here instead of being picked, because it receives persons rather than the
 * component's own items.
 */
type Options = Pick<
  ControlledMailBoxInputProps,
  'value' | 'placeholder' | 'inputSeparators' | 'onChange' | 'autoFocus' | 'onBlur' | 'aria-label'
> & { onSubmit: (recipients: Person[]) => void };

/** A text input with contact suggestions, for forms that list the addresses themselves. */
export function useRecipientTextInput({ onSubmit, ...inputProps }: Options) {
  const { t } = useTranslation();
  const input = useRef<ControlledMailBoxInputHandle>(null);
  // With commands off, text that starts with a hyphen is searched for like any other.
  const query = useContactSuggestion({ disableCommand: true });
  const suggestion = useSuggestionSource(query, { header: t('recipient.tips.noTeam') });
  return {
    focus: () => input.current?.focus(),
    node: (
      <ControlledMailBoxInput
        {...inputProps}
        ref={input}
        suggestion={suggestion}
        onSubmit={(items) => {
          // Submitting nothing doesn't reach the caller, so its handler can count on at least one
          // recipient.
          if (items.length > 0) onSubmit(items.map(mailBoxToPerson));
        }}
      />
    ),
  };
}
