import type { EngineController } from '../../engine/index.ts';
import { focus } from '../../model/index.ts';

/** Runs a command of the page. Safari copies only where something is selected. */
export function execCommandPolyfill(command: string): boolean {
  const { activeElement: area } = document;
  if (!(area instanceof HTMLTextAreaElement)) return document.execCommand(command);
  const { value, selectionStart, selectionEnd } = area;
  area.value = ' ';
  area.setSelectionRange(0, area.value.length);
  try {
    return document.execCommand(command);
  } finally {
    area.value = value;
    area.setSelectionRange(selectionStart, selectionEnd);
  }
}

/** Copies, cuts or pastes in an editor, as its keys do. */
export function execCommand(command: string, controller: EngineController): void {
  if (!controller.value.isBlurred) {
    execCommandPolyfill(command);
    return;
  }
  controller.command(focus);
  controller.flush();
  requestAnimationFrame(() => execCommandPolyfill(command));
}
