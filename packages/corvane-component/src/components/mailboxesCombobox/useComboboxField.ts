import type { MailBoxDisplayItem } from 'corvane-utils';
import { type SyntheticEvent, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import {
  getEditedText,
  type MailboxInputRules,
  readTypedMailboxes,
} from '../addressInput/readMailboxes.ts';
import type { ComboboxAction } from './comboboxState.ts';
import type { EditInputHandle } from './EditInput.tsx';
import { type CollapseConfig, useCollapsedMailboxes } from './useCollapsedMailboxes.ts';
import { type OnMailboxesChange, useComboboxState } from './useComboboxState.ts';

export interface ComboboxFieldOptions extends MailboxInputRules {
  value: readonly MailBoxDisplayItem[];
  onChange: OnMailboxesChange;
  /** Gets the mailboxes with what is being typed, and undefined once nothing is. */
  onTyping?: (mailboxes: MailBoxDisplayItem[] | undefined) => void;
  /** Whether the field takes what was typed, which otherwise stays in the input. */
  accepts?: (mailboxes: MailBoxDisplayItem[]) => boolean;
  disabled?: boolean;
  /** Called when a user begins to edit a tag. */
  onEdit?: (mailbox: MailBoxDisplayItem) => void;
  collapseConfig?: CollapseConfig;
}

export type ComboboxField = ReturnType<typeof useComboboxField>;

/** What all gestures of the recipient field share: its list, its selection and its edit input. */
export function useComboboxField(options: ComboboxFieldOptions) {
  const {
    value,
    onChange,
    onTyping,
    accepts,
    disabled = false,
    onEdit,
    collapseConfig,
    ...rules
  } = options;
  const element = useRef<HTMLDivElement>(null);
  const input = useRef<EditInputHandle>(null);
  const [isEdited, setIsEdited] = useState(false);
  const state = useComboboxState(value, (...change) => {
    setIsEdited(true);
    onChange(...change);
  });
  const { mailboxes, editState, apply, getEditInfo } = state;
  const { visible, expandAll } = useCollapsedMailboxes(mailboxes, collapseConfig, isEdited);
  const [chosenKeys, setChosenKeys] = useState<readonly string[]>([]);
  const select = (keys: readonly string[]) =>
    // Each key that is typed empties the selection, which must not render every tag again.
    setChosenKeys((current) => (current.length + keys.length === 0 ? current : keys));
  const selection = useMemo(() => {
    const present = new Set(mailboxes.map(({ addr }) => addr));
    return new Set(chosenKeys.filter((key) => present.has(key)));
  }, [chosenKeys, mailboxes]);

  const readTyped = () =>
    readTypedMailboxes(input.current?.getInputValue() ?? '', rules, getEditInfo().editedMailbox);
  /** Returns undefined if the field doesn't accept it. */
  const takeTyped = () => {
    const typed = readTyped();
    if (typed.length > 0 && accepts?.(typed) === false) return undefined;
    input.current?.setInputValue('');
    return typed;
  };

  const reported = useRef<string>(undefined);
  const reportTyping = () => {
    const typed = readTyped();
    const isChange = typed.length > 0 && typed[0] !== getEditInfo().editedMailbox;
    const next = isChange ? [...state.preview(typed)] : undefined;
    // An owner that renders on each report may pass an equal list every time.
    const content = JSON.stringify(next);
    if (content === reported.current) return;
    reported.current = content;
    onTyping?.(next);
  };
  const onMailboxesChange = useEffectEvent(reportTyping);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list can change under the text.
  useEffect(() => onMailboxesChange(), [mailboxes]);

  /** Does what a gesture requests, after what was typed until then has found its place. */
  const act = (action: ComboboxAction) => apply(action, takeTyped());

  /** Takes what was typed and lets the edit input go back behind the last tag. */
  const endEdit = () => {
    const { cursorEmail, editedMailbox } = getEditInfo();
    const insertValues = takeTyped();
    if (!insertValues) return;
    const isOpen = cursorEmail !== undefined || editedMailbox || insertValues.length > 0;
    if (isOpen) apply({ type: 'FinishEdit', insertValues, continueEdit: false });
  };

  /** Does what a gesture requests and leaves the keyboard focus in the edit input. */
  const actAndType = (action: ComboboxAction, text = '') => {
    flushSync(() => {
      act(action);
      input.current?.setInputValue(text);
    });
    input.current?.focus();
  };

  return {
    element,
    input,
    mailboxes,
    visible,
    editState,
    disabled,
    /** The selected addresses in the order of selection: a range starts at the first. */
    selection,
    select,
    selected: () => mailboxes.filter(({ addr }) => selection.has(addr)),
    deleteSelected: () => {
      if (disabled) return;
      select([]);
      actAndType({ type: 'Delete', targets: [...selection] });
    },
    expandAll,
    reportTyping,
    apply,
    act,
    actAndType,
    endEdit,
    editTag: (key: string | undefined) => {
      const mailbox = mailboxes.find(({ addr }) => addr === key);
      if (!mailbox || disabled) return;
      onEdit?.(mailbox);
      select([]);
      actAndType({ type: 'Edit', targetEmail: mailbox.addr }, getEditedText(mailbox));
    },
  };
}

/** The address of the tag that an element belongs to. */
export function getTagKey(target: EventTarget | null): string | undefined {
  const tag = target instanceof Element ? target.closest<HTMLElement>('[data-mailbox]') : null;
  return tag?.dataset.mailbox;
}

/** Passes on only events of the field's own elements: popups of its tags send theirs here as well. */
export function ownEventsOnly<Event extends SyntheticEvent>(handle: (event: Event) => void) {
  return (event: Event) => {
    if (event.target instanceof Node && event.currentTarget.contains(event.target)) handle(event);
  };
}
