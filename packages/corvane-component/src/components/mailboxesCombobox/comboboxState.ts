import type { MailBoxDisplayItem } from 'corvane-utils';

/** The place before the first tag. */
export const startSymbol = Symbol('before the first tag');

/** Where the edit input stands: at a tag, before all of them, or (undefined) after the last. */
export type Cursor = string | typeof startSymbol | undefined;

export interface EditState {
  editInfo: {
    cursorEmail: Cursor;
    /** The mailbox whose tag the edit input replaces; without it new ones go after the cursor. */
    editedMailbox?: MailBoxDisplayItem;
  };
  /** The tag that has the focus. */
  focusedEmail?: string;
}

export interface ComboboxState {
  mailboxes: readonly MailBoxDisplayItem[];
  editState: EditState;
}

export const idleEditState: EditState = { editInfo: { cursorEmail: undefined } };

export type ComboboxAction =
  | { type: 'FinishEdit'; insertValues: readonly MailBoxDisplayItem[]; continueEdit: boolean }
  | { type: 'Edit'; targetEmail: string }
  | { type: 'Focus'; targetEmail: string | undefined }
  | { type: 'Delete'; targets: readonly string[] }
  | { type: 'DeleteFocused' }
  | {
      type: 'InsertItem';
      insertValues: readonly MailBoxDisplayItem[];
      cursorEmail: string | undefined;
      insertPosition: 'before' | 'after';
    }
  | { type: 'Insert'; cursorEmail: Cursor };
