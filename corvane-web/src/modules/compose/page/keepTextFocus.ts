import type { MouseEvent } from 'react';
import { composeIdAttribute, isTextField } from '#web/utils/index.ts';

/**
 * For the `onMouseDown` of a part of the page. Who presses one of its buttons by mouse types on: the
 * letters would press the button, or be lost with it. Its menu or dialog also returns to the text.
 */
export function keepTextFocus(event: MouseEvent<HTMLElement>): void {
  const { currentTarget: part, target } = event;
  // Menus and dialogs of the buttons pass their events on to the part, too.
  const isButton = target instanceof Element && part.contains(target) && target.closest('button');
  const { activeElement } = document;
  const page = part.closest(`[${composeIdAttribute}]`);
  if (isButton && isTextField(activeElement) && page?.contains(activeElement)) {
    event.preventDefault();
  }
}
