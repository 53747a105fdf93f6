import { createClass } from '../class/createClass.ts';
import { extend } from '../class/extend.ts';
import { KeyNav, type KeyNavConfig } from '../keys/KeyNav.ts';
import { keyHelper } from '../keys/keyHelper.ts';
import { PasteInput } from './PasteInput.ts';
import { Textbox } from './Textbox.ts';

const clipboardCommands = ['copy', 'cut', 'paste'];

/** The keys for a selection that is not text, such as table cells. All others are blocked. */
export class FocusKeyNav extends KeyNav {
  static override className = 'FocusKeyNav';

  constructor(config: KeyNavConfig) {
    super(extend(config, { cfg_key_disabled: 1 as const }));
  }

  override initialize(config: KeyNavConfig): void {
    super.initialize(config);
    keyHelper.addClipboardShortcut(this);
    keyHelper.addShiftShortcut(this);
    for (const key of ['Up', 'Down', 'Left', 'Right']) this.addShortcut(key, `jump${key}`);
    this.addShortcut('Home', 'jumpStart');
    this.addShortcut('End', 'jumpEnd');
    this.addShortcut('backspace,delete', 'removeSelection');
    this.on('KeyCommand', ({ command, evt }) => {
      if (!clipboardCommands.includes(command)) evt.preventDefault();
    });
  }
}

/** A hidden text box. While it has the focus, keys are commands for what is selected. */
export class FocusInput extends createClass({ Extends: Textbox, Implements: [PasteInput] }) {
  static override className = 'FocusInput';

  override afterInitialize(): void {
    super.afterInitialize();
    this.createKeyNav(FocusKeyNav).on('KeyCommand', (data) => void this.fire('KeyCommand', data));
  }
}
