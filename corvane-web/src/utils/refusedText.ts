import { watchUser } from './userInput.ts';

let isLatestPress = () => false;
let putBackText: (() => void) | undefined;

/**
 * Call it when a field drops what was typed, because it can't be used. `putBack` writes it into the field
 * again, with the focus there.
 */
export function noteRefusedText(putBack?: () => void): void {
  isLatestPress = watchUser();
  putBackText = putBack;
}

/**
 * Whether the user's latest press has made a field drop what was typed, such as half a name. A form must
 * not be saved by the same press: it would lack somebody. The user can correct the text instead. Call it
 * before the form's fields are locked.
 */
export function hasJustRefused(): boolean {
  if (!isLatestPress()) return false;
  putBackText?.();
  return true;
}
