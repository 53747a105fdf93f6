import type { MailBoxDisplayItem } from 'corvane-utils';
import {
  type ComboboxAction,
  type ComboboxState,
  type Cursor,
  idleEditState,
  startSymbol,
} from './comboboxState.ts';

type Action<Type extends ComboboxAction['type']> = Extract<ComboboxAction, { type: Type }>;

/** What an action of the user makes of the recipients and of the place where they are edited. */
export function mailboxesComboBoxReducer(
  state: ComboboxState,
  action: ComboboxAction,
): ComboboxState {
  const { mailboxes, editState } = state;
  switch (action.type) {
    case 'FinishEdit':
      return finishEdit(state, action);
    case 'Edit': {
      const editedMailbox = mailboxes.find(({ addr }) => addr === action.targetEmail);
      if (!editedMailbox) return state;
      return {
        mailboxes,
        editState: { editInfo: { cursorEmail: editedMailbox.addr, editedMailbox } },
      };
    }
    case 'Focus':
      return { mailboxes, editState: { ...editState, focusedEmail: action.targetEmail } };
    case 'Delete':
      return remove(state, action.targets);
    case 'DeleteFocused':
      return editState.focusedEmail === undefined ? state : remove(state, [editState.focusedEmail]);
    case 'InsertItem':
      return { mailboxes: placeItems(mailboxes, action), editState };
    case 'Insert':
      return { mailboxes, editState: { editInfo: { cursorEmail: action.cursorEmail } } };
  }
}

/** Puts typed mailboxes in their place before anything else happens, so that no text gets lost. */
export function finishEditSessionReducer(
  state: ComboboxState,
  typed: readonly MailBoxDisplayItem[],
): ComboboxState {
  if (typed.length === 0) return state;
  return finishEdit(state, { type: 'FinishEdit', insertValues: typed, continueEdit: true });
}

function finishEdit(
  { mailboxes, editState }: ComboboxState,
  { insertValues, continueEdit }: Action<'FinishEdit'>,
): ComboboxState {
  const { cursorEmail, editedMailbox } = editState.editInfo;
  const cursor = mailboxes.findIndex(({ addr }) => addr === cursorEmail);
  const isReplacing = editedMailbox !== undefined && cursor >= 0;
  const start = findStart(mailboxes, cursorEmail, cursor, isReplacing);
  const others = isReplacing ? mailboxes.toSpliced(cursor, 1) : mailboxes;

  const taken = new Set(others.map(({ addr }) => addr));
  // The owner may have replaced a tag while it was open: its old text must not bring it back.
  if (editedMailbox && !isReplacing) taken.add(editedMailbox.addr);
  const placed = insertValues.filter(({ addr }) => !taken.has(addr) && taken.add(addr));

  const end = start + placed.length;
  const next = placed.length > 0 ? others.toSpliced(start, 0, ...placed) : others;
  if (!continueEdit) return { mailboxes: next, editState: idleEditState };
  return { mailboxes: next, editState: { editInfo: { cursorEmail: cursorAfter(next, end) } } };
}

function findStart(
  mailboxes: readonly MailBoxDisplayItem[],
  cursorEmail: Cursor,
  cursor: number,
  isReplacing: boolean,
): number {
  if (cursorEmail === startSymbol) return 0;
  if (cursor < 0) return mailboxes.length;
  return isReplacing ? cursor : cursor + 1;
}

/** The cursor behind the first `count` tags; behind the last one it stays behind what is added. */
function cursorAfter(mailboxes: readonly MailBoxDisplayItem[], count: number): Cursor {
  if (count === mailboxes.length) return undefined;
  return mailboxes[count - 1]?.addr ?? startSymbol;
}

function remove(
  { mailboxes, editState }: ComboboxState,
  targets: readonly string[],
): ComboboxState {
  const removed = new Set<Cursor>(targets);
  const { cursorEmail } = editState.editInfo;
  return {
    mailboxes: mailboxes.filter(({ addr }) => !removed.has(addr)),
    editState: removed.has(cursorEmail) ? idleEditState : { editInfo: editState.editInfo },
  };
}

/** Places dropped mailboxes as one run and takes them out of the places where they stood. */
function placeItems(
  mailboxes: readonly MailBoxDisplayItem[],
  { insertValues, cursorEmail, insertPosition }: Action<'InsertItem'>,
): readonly MailBoxDisplayItem[] {
  const dropped = new Map(insertValues.map((mailbox) => [mailbox.addr, mailbox]));
  const run = [...dropped.values()];
  const cursor = mailboxes.findIndex(({ addr }) => addr === cursorEmail);
  const edge = insertPosition === 'before' ? 0 : mailboxes.length - 1;
  const at = cursor < 0 ? edge : cursor;
  const isAfter = insertPosition === 'after';

  const stay = (part: readonly MailBoxDisplayItem[]) =>
    part.filter(({ addr }) => !dropped.has(addr));
  const split = isAfter ? at + 1 : at;
  return [...stay(mailboxes.slice(0, split)), ...run, ...stay(mailboxes.slice(split))];
}
