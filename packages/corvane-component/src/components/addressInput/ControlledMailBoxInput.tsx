import { AutoComplete, type RefSelectProps } from 'antd';
import { parseMailBoxList } from 'corvane-spec';
import { convertMailBoxToMailBoxDisplayItem, type MailBoxDisplayItem } from 'corvane-utils';
import {
  type ClipboardEvent,
  type FocusEvent,
  type KeyboardEvent,
  type Ref,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { AddressField, SuggestionPanel } from './addressInputStyles.ts';
import {
  getEditedText,
  type MailboxInputRules,
  readPastedMailboxes,
  readTypedMailboxes,
} from './readMailboxes.ts';
import { type MailboxSuggestion, type SuggestionSource, toOptions } from './suggestion.ts';
import { useIsComposing } from './useIsComposing.ts';
import { useSuggestions } from './useSuggestions.ts';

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
  const highlighted = useRef<unknown>(null);
  const isComposing = useIsComposing(field);
  const [wantsSuggestions, setWantsSuggestions] = useState(false);
  useImperativeHandle(ref, () => ({ focus: () => control.current?.focus() }), []);

  const rules = { inputSeparators, parseInput };
  const text = value.trim();
  const keyword = (wantsSuggestions && text) || undefined;
  const { answer, clear } = useSuggestions(suggestion?.query, keyword);
  const typedOption = keyword && inputOption?.(value);
  const options = [
    ...(typedOption ? [{ ...typedOption, value: text }] : []),
    ...toOptions(answer?.suggestions ?? []).filter(
      (option) => !typedOption || option.value !== text,
    ),
  ];
  const isPanelShown = wantsSuggestions && options.length > 0;
  // Enter must not turn a whole address into the person who happens to be suggested first.
  const isOtherAddress =
    isPanelShown &&
    parseMailBoxList(text, inputSeparators) !== null &&
    !options[0]?.mailboxes.some(({ addr }) => addr.toLowerCase() === text.toLowerCase());

  const submit = (mailboxes: MailBoxDisplayItem[], remainingText = '') => {
    setWantsSuggestions(false);
    clear();
    onChange(remainingText);
    onSubmit(mailboxes);
  };
  const isUnchanged = editedMailbox && text === getEditedText(editedMailbox);
  const submitTyped = () => {
    const mailboxes =
      typedOption && !isUnchanged
        ? typedOption.mailboxes.map(({ addr, name = '' }) => ({ addr, name }))
        : readTypedMailboxes(value, rules, editedMailbox);
    if (mailboxes.length > 0) submit(mailboxes);
  };

  const handleKey = (event: KeyboardEvent<HTMLDivElement>) => {
    const take = () => {
      event.preventDefault();
      event.stopPropagation();
    };
    const isAnswered = answer?.keyword === keyword;
    const picksOption = isPanelShown && isAnswered && highlighted.current !== null;
    if (isComposing()) {
      // The key belongs to the input method alone.
      event.stopPropagation();
    } else if (event.key === 'Backspace' && value === '') {
      take();
      onDelete?.();
    } else if (event.key === 'Escape') {
      take();
      setWantsSuggestions(false);
    } else if (event.key === 'Tab') {
      // The control would keep the focus even with nothing to pick.
      if (!picksOption) event.stopPropagation();
    } else if (maxLength === 0) {
      take();
    } else if (event.key === 'Enter' && value !== '' && !picksOption) {
      take();
      submitTyped();
    } else if (event.key === 'ArrowDown') {
      setWantsSuggestions(true);
    }
  };

  const handlePaste = (event: ClipboardEvent<HTMLDivElement>) => {
    const { target } = event;
    if (!(target instanceof HTMLInputElement)) return;
    const selectionStart = target.selectionStart ?? value.length;
    const remaining =
      value.slice(0, selectionStart) + value.slice(target.selectionEnd ?? selectionStart);
    const mailboxes = readPastedMailboxes(event.clipboardData.getData('text/plain'), rules);
    // One address pasted into other text completes that text.
    if (!mailboxes || (mailboxes.length === 1 && remaining.trim() !== '')) return;
    event.preventDefault();
    if (maxLength !== 0) submit(mailboxes, remaining);
  };

  const handleBlur = (event: FocusEvent<HTMLInputElement>) => {
    if (event.target === document.activeElement) return;
    setWantsSuggestions(false);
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
        options={options}
        open={isPanelShown}
        disabled={disabled}
        autoFocus={autoFocus}
        virtual={suggestion?.virtual ?? false}
        listItemHeight={suggestion?.itemHeight}
        popupMatchSelectWidth={360}
        defaultActiveFirstOption={!isOtherAddress}
        onActive={(active) => {
          highlighted.current = active;
        }}
        showSearch={{
          filterOption: false,
          onSearch: (typed) => {
            onChange(typed);
            setWantsSuggestions(true);
          },
        }}
        onSelect={(picked, { mailboxes }) => {
          if (typedOption && picked === text) submitTyped();
          else submit(mailboxes.map(convertMailBoxToMailBoxDisplayItem));
        }}
        popupRender={(list) =>
          isPanelShown && (
            <SuggestionPanel
              key={answer?.keyword}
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
