import { convertMailBoxToMailBoxDisplayItem, type MailBoxDisplayItem } from 'corvane-utils';
import {
  type ClipboardEvent,
  type FocusEvent,
  type KeyboardEvent,
  type Ref,
  useId,
  useImperativeHandle,
  useRef,
} from 'react';
import { AddressField } from './addressInputStyles.ts';
import {
  endsEntry,
  getEditedText,
  type MailboxInputRules,
  readPastedMailboxes,
  readTypedMailboxes,
} from './readMailboxes.ts';
import { getOptionId, SuggestionList, type SuggestionOption } from './SuggestionList.tsx';
import type { MailboxSuggestion, SuggestionSource } from './suggestion.ts';
import { useFieldExit } from './useFieldExit.ts';
import { useIsComposing } from './useIsComposing.ts';
import { useSuggestionPanel } from './useSuggestionPanel.ts';

export interface ControlledMailBoxInputHandle {
  focus: () => void;
}

export interface ControlledMailBoxInputProps extends MailboxInputRules {
  value: string;
  /** Also called when a submit takes the text out of the field. */
  onChange: (text: string) => void;
  /** Gets the mailboxes that were typed, pasted or picked. */
  onSubmit: (mailboxes: MailBoxDisplayItem[]) => void;
  /** Returns false for an entry that can't be used. It then stays in the field, to be corrected. */
  accepts?: (mailboxes: MailBoxDisplayItem[]) => boolean;
  /** Called when the user goes on elsewhere, not for another window, nor for a menu or dialog that opens. */
  onBlur?: () => void;
  /** Called for Backspace in an empty field. */
  onDelete?: () => void;
  suggestion?: SuggestionSource;
  /** Offers the typed text itself as the first suggestion. */
  inputOption?: (text: string) => MailboxSuggestion | undefined;
  /** The mailbox whose text the field was given to edit. */
  editedMailbox?: MailBoxDisplayItem;
  placeholder?: string;
  autoFocus?: boolean;
  /** The most characters that the field takes; 0 leaves it only Backspace and Escape. */
  maxLength?: number;
  disabled?: boolean;
  id?: string;
  className?: string;
  'aria-label'?: string;
  'aria-labelledby'?: string;
  ref?: Ref<ControlledMailBoxInputHandle>;
}

/** A text field for mail addresses, with suggestions. */
export function ControlledMailBoxInput({
  value,
  onChange,
  onSubmit,
  accepts = () => true,
  onBlur,
  onDelete,
  inputSeparators,
  parseInput,
  suggestion,
  inputOption,
  editedMailbox,
  placeholder,
  autoFocus,
  maxLength,
  disabled,
  id,
  className,
  ref,
  ...naming
}: ControlledMailBoxInputProps) {
  const field = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const listId = useId();
  const anchorName = `--${listId}`;
  const isComposing = useIsComposing(field);
  useImperativeHandle(ref, () => ({ focus: () => input.current?.focus() }), []);

  const rules = { inputSeparators, parseInput };
  const panel = useSuggestionPanel(value, { suggestion, inputOption, inputSeparators });
  const { typedOption } = panel;

  const submit = (mailboxes: MailBoxDisplayItem[], remainingText = '') => {
    panel.close();
    panel.clear();
    onChange(remainingText);
    onSubmit(mailboxes);
  };
  const submitEntry = (mailboxes: MailBoxDisplayItem[]) => {
    if (accepts(mailboxes)) submit(mailboxes);
    else panel.open();
  };
  const submitTyped = () => {
    const isUnchanged = editedMailbox && value.trim() === getEditedText(editedMailbox);
    const mailboxes =
      typedOption && !isUnchanged
        ? typedOption.mailboxes.map(({ addr, name = '' }) => ({ addr, name }))
        : readTypedMailboxes(value, rules, editedMailbox);
    if (mailboxes.length > 0) submitEntry(mailboxes);
  };

  const pick = (option: SuggestionOption) => {
    if (typedOption && option.value === value.trim()) submitTyped();
    else submitEntry(option.mailboxes.map(convertMailBoxToMailBoxDisplayItem));
  };

  const handleTyping = (typed: string) => {
    const isAppended = typed.slice(0, -1) === value && !isComposing();
    if (isAppended && endsEntry(typed, inputSeparators)) return submitTyped();
    onChange(typed);
    panel.open();
  };

  const handleKey = (event: KeyboardEvent<HTMLDivElement>) => {
    const take = () => {
      event.preventDefault();
      event.stopPropagation();
    };
    if (isComposing()) {
      // The key belongs to the input method alone.
      event.stopPropagation();
    } else if (event.key === 'Backspace' && value === '') {
      take();
      onDelete?.();
    } else if (event.key === 'Escape') {
      // With no panel to close, the key belongs to the dialog around the field.
      if (panel.isShown) take();
      panel.close();
    } else if (maxLength === 0) {
      if (event.key !== 'Tab') take();
    } else if (panel.isShown && (event.key === 'ArrowDown' || event.key === 'ArrowUp')) {
      take();
      panel.moveHighlight(event.key === 'ArrowDown' ? 1 : -1);
    } else if (event.key === 'Tab') {
      // It also leaves the field: users who type fast don't wait to see whether there is a suggestion.
      const option = event.shiftKey ? undefined : panel.getPickable();
      if (option) pick(option);
    } else if (event.key === 'Enter' && !event.ctrlKey && !event.metaKey) {
      const option = panel.getPickable();
      if (!option && value === '') return;
      take();
      if (option) pick(option);
      else submitTyped();
    } else if (event.key === 'ArrowDown') {
      panel.open();
    }
  };

  const handlePaste = (event: ClipboardEvent<HTMLDivElement>) => {
    const { target } = event;
    if (!(target instanceof HTMLInputElement)) return;
    const selectionStart = target.selectionStart ?? value.length;
    const before = value.slice(0, selectionStart);
    const remaining = before + value.slice(target.selectionEnd ?? selectionStart);
    const mailboxes = readPastedMailboxes(event.clipboardData.getData('text/plain'), rules);
    // An address pasted into "Ann Lee <>" completes that text.
    if (!mailboxes || (mailboxes.length === 1 && before.trimEnd().endsWith('<'))) return;
    event.preventDefault();
    if (maxLength !== 0) submit(mailboxes, remaining);
  };

  const handleExit = useFieldExit(() => onBlur?.());
  const handleBlur = (event: FocusEvent<HTMLInputElement>) => {
    if (event.target === document.activeElement) return;
    panel.close();
    handleExit(event);
  };

  return (
    <>
      <AddressField
        ref={field}
        className={className}
        style={{ anchorName }}
        onKeyDownCapture={handleKey}
        onPasteCapture={handlePaste}
      >
        <input
          {...naming}
          ref={input}
          id={id}
          role="combobox"
          aria-autocomplete="list"
          aria-expanded={panel.isShown}
          aria-controls={panel.isShown ? listId : undefined}
          aria-activedescendant={
            panel.isShown && panel.highlightedIndex >= 0
              ? getOptionId(listId, panel.highlightedIndex)
              : undefined
          }
          autoComplete="off"
          spellCheck={false}
          placeholder={placeholder}
          // biome-ignore lint/a11y/noAutofocus: the owner decides.
          autoFocus={autoFocus}
          maxLength={maxLength}
          disabled={disabled}
          value={value}
          onChange={({ target }) => handleTyping(target.value)}
          onBlur={handleBlur}
        />
      </AddressField>
      {panel.isShown && (
        <SuggestionList
          id={listId}
          naming={naming}
          anchorName={anchorName}
          source={suggestion}
          options={panel.options}
          highlightedIndex={panel.highlightedIndex}
          onHighlight={panel.highlight}
          onPick={pick}
        />
      )}
    </>
  );
}
