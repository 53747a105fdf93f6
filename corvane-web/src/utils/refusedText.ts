import { watchUser } from './userInput.ts';

let isLatestPress = () => false;

/** Call it when a field drops what was typed, because it can't be used. */
export function noteRefusedText(): void {
  isLatestPress = watchUser();
}

/**
 * Whether the user's latest press has made a field drop what was typed, such as half a name. A form must
 * not be saved by the same press: it would lack somebody.
 */
export const hasJustRefused = () => isLatestPress();
