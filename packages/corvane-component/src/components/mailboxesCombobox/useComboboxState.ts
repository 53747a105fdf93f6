import type { MailBoxDisplayItem } from 'corvane-utils';
import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { type ComboboxAction, type ComboboxState, idleEditState } from './comboboxState.ts';
import { ensureUniqueEmail } from './ensureUniqueEmail.ts';
import { finishEditSessionReducer, mailboxesComboBoxReducer } from './mailboxesComboBoxReducer.ts';

/** Whether a change brings in mailboxes that the owner may want to check, or stands as it is. */
export type MailboxesChangeReason = 'enter' | 'replace';

export type OnMailboxesChange = (
  mailboxes: MailBoxDisplayItem[],
  reason: MailboxesChangeReason,
) => void;

/** Applies actions to the owner's list and to the field's own edit state. */
export function useComboboxState(
  value: readonly MailBoxDisplayItem[],
  onChange: OnMailboxesChange,
) {
  const [editState, setEditState] = useState(idleEditState);
  const mailboxes = useMemo(() => ensureUniqueEmail(value), [value]);

  // One gesture can cause several events before anything is rendered again.
  const latest = useRef<ComboboxState>({ mailboxes, editState });
  useLayoutEffect(() => {
    latest.current = { mailboxes, editState };
  });

  /** Applies an action after what was typed until then has found its place. */
  const apply = (action: ComboboxAction, typed: readonly MailBoxDisplayItem[] = []) => {
    const before = latest.current;
    const after = mailboxesComboBoxReducer(finishEditSessionReducer(before, typed), action);
    latest.current = after;
    // Always a new object: an owner that refuses the change must still see its list rendered.
    setEditState({ ...after.editState });
    if (after.mailboxes === before.mailboxes) return;
    const known = new Set(before.mailboxes.map(({ addr }) => addr));
    const isEntered = after.mailboxes.some(({ addr }) => !known.has(addr));
    onChange([...after.mailboxes], isEntered ? 'enter' : 'replace');
  };

  /** The mailboxes as they would be if the text being typed were entered now. */
  const preview = (typed: readonly MailBoxDisplayItem[]) =>
    finishEditSessionReducer(latest.current, typed).mailboxes;

  return {
    mailboxes,
    editState,
    apply,
    preview,
    getEditInfo: () => latest.current.editState.editInfo,
  };
}
