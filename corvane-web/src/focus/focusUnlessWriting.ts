import { afterDialog } from './afterDialog.ts';
import { isTextField } from './isTextField.ts';

/** For a list whose button was pressed: the click has left the focus in a mail that is being written in front. */
export function focusUnlessWriting(list: { focus(): void } | null): void {
  afterDialog(() => {
    if (!isTextField(document.activeElement)) list?.focus();
  });
}
