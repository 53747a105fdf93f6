import { convertMailboxToDisplayString } from 'corvane-spec';
import type { ClipboardEvent } from 'react';
import type { ComboboxField } from './useComboboxField.ts';

/** Copies the selected recipients, in the order of the list, in a form that can be pasted again. */
export function getCopyHandlers(field: ComboboxField, onCopyToClipboard: (text: string) => void) {
  const getText = () => field.selected().map(convertMailboxToDisplayString).join(',');

  /** Handles a copy or a cut that reached the edit input or came from a menu. */
  const handleCopyEvent = (event: ClipboardEvent) => {
    const text = getText();
    if (text === '' || event.clipboardData.getData('text/plain') !== '') return;
    event.clipboardData.setData('text/plain', text);
    event.preventDefault();
    if (event.type === 'cut') field.deleteSelected();
  };

  return { copy: () => onCopyToClipboard(getText()), handleCopyEvent };
}
