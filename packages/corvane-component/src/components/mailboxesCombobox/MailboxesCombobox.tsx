/*
 * Draws the recipients as a grid of tags with one edit input among them. `useComboboxField` holds
 * the state, and the `field` it returns goes to the copy, key, mouse and drag helpers, so that
 * they work on the same list, cursor and selection. Their handlers sit on the grid, where events
 * from the tags arrive by bubbling, and `data-mailbox` tells which tag was meant. Rendering turns
 * the visible mailboxes into cells, adds a summary of the hidden ones, and puts the input in last,
 * at the cursor or in place of the edited tag.
 */
import type { MailBoxDisplayItem } from 'corvane-utils';
import { type FocusEvent, type ReactNode, type Ref, useImperativeHandle } from 'react';
import type { ControlledMailBoxInputProps } from '../addressInput/index.ts';
import { TextStyleButton } from '../button/TextStyleButton.ts';
import { startSymbol } from './comboboxState.ts';
import { Field, Row, Summary } from './comboboxStyles.ts';
import { EditInput } from './EditInput.tsx';
import { getCopyHandlers } from './getCopyHandlers.ts';
import { getInputPlace } from './getInputPlace.ts';
import { getKeyHandlers } from './getKeyHandlers.ts';
import { getMouseHandlers } from './getMouseHandlers.ts';
import { InsertionArea } from './InsertionArea.tsx';
import { MailboxTag } from './MailboxTag.tsx';
import {
  type ComboboxFieldOptions,
  getTagKey,
  ownEventsOnly,
  useComboboxField,
} from './useComboboxField.ts';
import { useComboboxMouseSelectHelper } from './useComboboxMouseSelectHelper.ts';
import { useGradualList } from './useGradualList.ts';
import { useInputBlur } from './useInputBlur.ts';
import { useTagDrag } from './useTagDrag.ts';

export interface MailboxesComboboxHandle {
  focus: () => void;
  /** Replaces the text being typed with mailboxes, as picking a suggestion does. */
  submit: (mailboxes: MailBoxDisplayItem[]) => void;
  /** Takes what was typed, as leaving the field does. */
  endEdit: () => void;
  /** Runs an operation during which the edit input may lose the focus without being finished. */
  suppressBlurWhile: <Outcome>(run: () => Promise<Outcome>) => Promise<Outcome>;
}

export interface MailboxesComboboxProps
  extends ComboboxFieldOptions,
    Pick<
      ControlledMailBoxInputProps,
      | 'suggestion'
      | 'inputOption'
      | 'placeholder'
      | 'autoFocus'
      | 'maxLength'
      | 'id'
      | 'aria-label'
      | 'aria-labelledby'
    > {
  /** Gets the mailbox whose tag was clicked. */
  onClick?: (mailbox: MailBoxDisplayItem) => void;
  /** Wraps what a tag shows, for example in a tooltip. */
  renderWrapper?: (mailbox: MailBoxDisplayItem, children: ReactNode) => ReactNode;
  onCopyToClipboard: (text: string) => void;
  ref?: Ref<MailboxesComboboxHandle>;
}

/** The recipients of a mail as tags that are typed, pasted, edited, marked, dragged and copied. */
export function MailboxesCombobox({
  suggestion,
  inputOption,
  placeholder,
  autoFocus,
  maxLength,
  id,
  'aria-label': label,
  'aria-labelledby': labelledBy,
  onClick,
  renderWrapper,
  onCopyToClipboard,
  ref,
  ...options
}: MailboxesComboboxProps) {
  const field = useComboboxField(options);
  const { mailboxes, visible, selection, disabled, input } = field;
  const { editInfo, focusedEmail } = field.editState;
  const { accepts, collapseConfig, inputSeparators, parseInput } = options;
  const naming = { 'aria-label': label, 'aria-labelledby': labelledBy };

  const { handleInputBlur, handleInputFocus, suppressBlurWhile } = useInputBlur(field.endEdit);
  // Serves both picked suggestions and submitted text. `continueEdit` keeps the input ready for
  // the next recipient.
  const insert = (insertValues: MailBoxDisplayItem[]) =>
    field.apply({ type: 'FinishEdit', insertValues, continueEdit: true });
  // Without a dependency list the handle is renewed on each render, so its methods work with the
  // current `field`.
  useImperativeHandle(ref, () => ({
    focus: () => input.current?.focus(),
    submit(submitted) {
      // The picked mailboxes replace the typed letters, which could otherwise be entered as a
      // recipient of their own later.
      input.current?.setInputValue('');
      insert(submitted);
    },
    endEdit: field.endEdit,
    suppressBlurWhile,
  }));

  const { copy, handleCopyEvent } = getCopyHandlers(field, onCopyToClipboard);
  const keyHandlers = getKeyHandlers(field, copy);
  const startMarking = useComboboxMouseSelectHelper({
    // Reads the tags from the DOM when called, not while rendering, and maps each address to its
    // element.
    getTagElements: () => {
      const tags = field.element.current?.querySelectorAll<HTMLElement>('[data-mailbox]') ?? [];
      return new Map([...tags].map((tag) => [tag.dataset.mailbox ?? '', tag]));
    },
    onSelect: field.select,
  });
  const mouseHandlers = getMouseHandlers(field, { startMarking, onClick });
  const { dropPlace, dragHandlers } = useTagDrag(field);

  const handleFocus = ({ target }: FocusEvent) => {
    if (target instanceof HTMLInputElement) handleInputFocus();
    // Tags carry their address in `data-mailbox`; for other targets, such as the input, the key is
    // undefined and the state is left alone.
    const key = target instanceof HTMLElement ? target.dataset.mailbox : undefined;
    if (key !== undefined && !disabled) field.act({ type: 'Focus', targetEmail: key });
  };
  const handleBlur = ({ target, currentTarget, relatedTarget }: FocusEvent) => {
    // The window lost the focus, not the field.
    if (target === document.activeElement) return;
    // When the focus goes from one tag to another, this clears the old one first, and
    // `handleFocus` then sets the new one.
    if (getTagKey(target) !== undefined) field.apply({ type: 'Focus', targetEmail: undefined });
    // The marking survives moves within the field. With nothing newly focused, `relatedTarget` is
    // null, which also counts as outside.
    if (!currentTarget.contains(relatedTarget)) field.select([]);
  };

  const inputPlace = getInputPlace(visible, editInfo);
  // The prefix in the keys keeps an address from clashing with the `input` and `summary` cells.
  const cells = useGradualList(visible).map(({ addr, name }) => (
    <MailboxTag
      key={`tag ${addr}`}
      addr={addr}
      name={name}
      isSelected={selection.has(addr)}
      isFocused={focusedEmail === addr}
      isDropPlace={dropPlace === addr}
      disabled={disabled}
      renderWrapper={renderWrapper}
    />
  ));
  // Counted from `visible` and not from the cells, so 5 mailboxes with 3 visible give 2, however
  // many tags are drawn so far.
  const hiddenCount = mailboxes.length - visible.length;
  if (collapseConfig && hiddenCount > 0) {
    const { renderRemainingText, expandAllText } = collapseConfig.collapsedSummaryText;
    const showAll = () => {
      field.expandAll();
      // The button goes away together with the summary, so the focus needs a new place.
      input.current?.focus();
    };
    // Comes before the input is put in, so an input at the end stands behind the summary, and the
    // indexes of the tags stay the same.
    cells.push(
      <Summary key="summary" role="gridcell">
        {renderRemainingText(hiddenCount)}
        <TextStyleButton onClick={showAll}>{expandAllText}</TextStyleButton>
      </Summary>,
    );
  }
  const isEditing = editInfo.editedMailbox !== undefined && inputPlace < visible.length;
  // With `a b c` visible and `b` being edited, the place is 1 and one cell is removed, so the
  // input replaces the tag. With the cursor after `a` the place is also 1, but nothing is removed.
  // Place 3 means the end, behind a summary if there is one.
  cells.splice(
    inputPlace < visible.length ? inputPlace : cells.length,
    isEditing ? 1 : 0,
    <EditInput
      key="input"
      isEditing={isEditing}
      {...naming}
      ref={input}
      id={id}
      accepts={accepts}
      suggestion={suggestion}
      inputOption={inputOption}
      inputSeparators={inputSeparators}
      parseInput={parseInput}
      placeholder={mailboxes.length === 0 ? placeholder : undefined}
      autoFocus={autoFocus}
      // A full field takes no new text, but its tags can still be corrected.
      maxLength={isEditing && maxLength === 0 ? undefined : maxLength}
      disabled={disabled}
      editedMailbox={editInfo.editedMailbox}
      onType={() => field.select([])}
      onTextChange={field.reportTyping}
      onSubmit={insert}
      onDelete={() => {
        // The next Backspace deletes it.
        const previous = visible[inputPlace - 1];
        // Before the first tag the index is -1, so nothing is found and nothing gets marked.
        if (previous) field.select([previous.addr]);
      }}
      onBlur={handleInputBlur}
    />,
  );

  return (
    <Field
      {...naming}
      ref={field.element}
      role="grid"
      aria-multiselectable
      aria-readonly={disabled}
      onKeyDownCapture={ownEventsOnly(keyHandlers.onKeyDownCapture)}
      onKeyDown={ownEventsOnly(keyHandlers.onKeyDown)}
      onMouseDown={ownEventsOnly(mouseHandlers.onMouseDown)}
      onClick={ownEventsOnly(mouseHandlers.onClick)}
      onFocus={ownEventsOnly(handleFocus)}
      onBlur={ownEventsOnly(handleBlur)}
      onCopy={ownEventsOnly(handleCopyEvent)}
      onCut={ownEventsOnly(handleCopyEvent)}
      onDragStart={ownEventsOnly(dragHandlers.onDragStart)}
      onDragEnd={ownEventsOnly(dragHandlers.onDragEnd)}
      onDragOver={ownEventsOnly(dragHandlers.onDragOver)}
      onDragLeave={ownEventsOnly(dragHandlers.onDragLeave)}
      onDrop={ownEventsOnly(dragHandlers.onDrop)}
    >
      <Row role="row">
        {mailboxes.length > 0 && !disabled && (
          <InsertionArea canOpen={editInfo.cursorEmail !== startSymbol} />
        )}
        {cells}
      </Row>
    </Field>
  );
}
