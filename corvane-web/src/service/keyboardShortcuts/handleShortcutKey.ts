import { isSelectAllKey } from '#web/utils/index.ts';
import type { ShortcutsController } from './createShortcutsController.ts';

const keyConsumers =
  'input:not([type="checkbox"]), textarea, select, [contenteditable="true"], [role="menu"]';

/** Runs the commands that are bound to a key press. */
export function handleShortcutKey(
  { commands, context, shortcuts }: ShortcutsController,
  event: KeyboardEvent,
): void {
  if (event.defaultPrevented || event.isComposing) return;
  const target = event.target instanceof Element ? event.target : undefined;
  // The page behind a modal dialog is out of reach.
  if (target?.closest('[aria-modal="true"]')) return;
  const isCombination = event.ctrlKey || event.metaKey || event.altKey;
  if (!isCombination && target?.closest(keyConsumers)) return;

  const matches = shortcuts
    .getKeybindingInfoByAccelerator(event)
    .filter(({ when }) => !when || context.testContext(when))
    .filter(({ command }) => commands.isCommandRegistered(command));
  if (matches.length === 0) return;
  event.preventDefault();
  // A held arrow key walks the list, but a held Ctrl+Enter must send only once.
  if (event.repeat && isCombination) return;
  // It would stay open above what the command shows.
  if (target) closeMenuAround(target);
  for (const { command } of matches) {
    commands.executeCommand(command, { type: 'keyboardShortcut', event });
  }
}

function closeMenuAround(element: Element): void {
  if (!element.closest('[role="menu"], .ant-dropdown')) return;
  const init = { key: 'Escape', code: 'Escape', keyCode: 27, bubbles: true, cancelable: true };
  element.dispatchEvent(new KeyboardEvent('keydown', init));
}

const textFields = 'input:not([type="checkbox"], [type="radio"]), textarea';

/** Outside of texts and lists, Ctrl+A would select every label of the window. */
export function keepLabelsUnselected(event: KeyboardEvent): void {
  const { target } = event;
  const isInText =
    target instanceof HTMLElement && (target.isContentEditable || target.matches(textFields));
  if (isSelectAllKey(event) && !isInText) event.preventDefault();
}
