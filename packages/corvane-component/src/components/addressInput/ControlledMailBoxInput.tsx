import { AutoComplete, type RefSelectProps } from 'antd';
import { convertMailBoxToMailBoxDisplayItem, type MailBoxDisplayItem } from 'corvane-utils';
import {
  type ClipboardEvent,
  type FocusEvent,
  type KeyboardEvent,
  type Ref,
  useImperativeHandle,
  useRef,
} from 'react';
import { AddressField, SuggestionPanel } from './addressInputStyles.ts';
import { labelListbox } from './labelListbox.ts';
import {
  endsEntry,
  getEditedText,
  type MailboxInputRules,
  readPastedMailboxes,
  readTypedMailboxes,
} from './readMailboxes.ts';
import type { MailboxSuggestion, SuggestionSource } from './suggestion.ts';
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
  /** Called when the field really loses the focus, not when its window does. */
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
  className,
  ref,
  ...naming
}: ControlledMailBoxInputProps) {
  const field = useRef<HTMLDivElement>(null);
  const control = useRef<RefSelectProps>(null);
  const isComposing = useIsComposing(field);
  useImperativeHandle(ref, () => ({ focus: () => control.current?.focus() }), []);

  const rules = { inputSeparators, parseInput };
  const panel = useSuggestionPanel(value, { suggestion, inputOption, inputSeparators });
  const { typedOption } = panel;

  const submit = (mailboxes: MailBoxDisplayItem[], remainingText = '') => {
    panel.close();
    panel.clear();
    onChange(remainingText);
    onSubmit(mailboxes);
  };
  const submitTyped = () => {
    const isUnchanged = editedMailbox && value.trim() === getEditedText(editedMailbox);
    const mailboxes =
      typedOption && !isUnchanged
        ? typedOption.mailboxes.map(({ addr, name = '' }) => ({ addr, name }))
        : readTypedMailboxes(value, rules, editedMailbox);
    if (mailboxes.length > 0) submit(mailboxes);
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
    } else if (event.key === 'Tab') {
      // The control would keep the focus even with nothing to pick.
      if (!panel.isPickable()) event.stopPropagation();
    } else if (maxLength === 0) {
      take();
    } else if (event.key === 'Enter' && value !== '' && !panel.isPickable()) {
      take();
      submitTyped();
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

  const handleBlur = (event: FocusEvent<HTMLInputElement>) => {
    if (event.target === document.activeElement) return;
    panel.close();
    onBlur?.();
  };

  return (
    // The control sees a key only after its rules for addresses have run.
    <AddressField
      ref={field}
      className={className}
      onKeyDownCapture={handleKey}
      onPasteCapture={handlePaste}
    >
      <AutoComplete
        {...naming}
        ref={control}
        value={value}
        options={panel.options}
        open={panel.isShown}
        disabled={disabled}
        autoFocus={autoFocus}
        virtual={suggestion?.virtual ?? false}
        listItemHeight={suggestion?.itemHeight}
        popupMatchSelectWidth={360}
        defaultActiveFirstOption={panel.highlightsFirst}
        onActive={panel.setHighlighted}
        showSearch={{
          filterOption: false,
          onSearch: handleTyping,
        }}
        onSelect={(picked, { mailboxes }) => {
          if (typedOption && picked === value.trim()) submitTyped();
          else submit(mailboxes.map(convertMailBoxToMailBoxDisplayItem));
        }}
        popupRender={(list) =>
          panel.isShown && (
            <SuggestionPanel
              key={panel.listKey}
              ref={labelListbox(naming)}
              role="presentation"
              onClick={(event) => event.stopPropagation()}
              onMouseDown={(event) => event.preventDefault()}
            >
              {suggestion?.header && <header>{suggestion.header}</header>}
              {list}
            </SuggestionPanel>
          )
        }
      >
        <input
          placeholder={placeholder}
          spellCheck={false}
          maxLength={maxLength}
          onBlur={handleBlur}
        />
      </AutoComplete>
    </AddressField>
  );
}
