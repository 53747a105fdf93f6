import type { KeyCommand } from '../keys/KeyNav.ts';
import { Textbox } from './Textbox.ts';

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    /** The command is `ok` or `cancel`. */
    OkCancelKeyCommand: KeyCommand;
  }
}

/** A text box in which Enter and Escape are like the buttons of its form. */
export class OkCancelTextbox extends Textbox {
  static override className = 'OkCancelTextbox';

  override afterInitialize(): void {
    super.afterInitialize();
    const keyNav = this.createKeyNav();
    keyNav.addShortcut('esc', 'cancel', 'keyup');
    keyNav.addShortcut('enter', 'ok', 'keypress');
    keyNav.on('KeyCommand', (keyCommand) => void this.fire('OkCancelKeyCommand', keyCommand));
  }
}
