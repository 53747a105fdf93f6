import { keyDefine } from '../keys/keyDefine.ts';
import { keyHelper } from '../keys/keyHelper.ts';
import { Textbox, type TextboxConfig } from './Textbox.ts';

export interface NumberFieldConfig extends TextboxConfig {
  /** Also takes a minus sign and a decimal point. */
  cfg_allow_sigh?: boolean | 0 | 1;
}

/** A text box for digits. */
export class NumberField extends Textbox {
  static override className = 'NumberField';

  declare cfg_allow_sigh: NumberFieldConfig['cfg_allow_sigh'] | null;

  constructor(config: NumberFieldConfig) {
    super(config);
  }

  override afterInitialize(): void {
    super.afterInitialize();
    // The shortcuts let their keys through; all others are blocked.
    const keyNav = this.createKeyNav(null, { cfg_no_ime: 1, cfg_key_disabled: 1 });
    keyHelper.addClipboardShortcut(keyNav);
    keyNav.addShortcut(`${keyDefine.NUMBER},${keyDefine.SMALL_NUMBER}`, 'number');
    keyNav.addShortcut('Shift+Left,Shift+Right,backspace,tab,Shift+Tab,left,right', 'action');
    if (this.cfg_allow_sigh) keyNav.addShortcut('numsubtract,dash,numdecimal,period', 'sign');
    // The text arrives after the event. An input method can bring other characters too.
    this.on('paste drop compositionend', () => {
      setTimeout(() => {
        if (!this.objectDisposed) this._pasteHandler();
      });
    });
  }

  /** The number that the text begins with, or NaN. */
  getParsedValue(): number {
    const pattern = this.cfg_allow_sigh ? /^[+-]?(\d+\.?\d*|\.\d+)/ : /^\d+/;
    return Number(pattern.exec(this.getInputValue(1))?.[0] ?? Number.NaN);
  }

  /** Keeps the number that was pasted, and nothing else. */
  _pasteHandler(): number | undefined {
    const value = this.getParsedValue();
    if (Number.isNaN(value)) {
      this.clear();
      return undefined;
    }
    this.setValue(value);
    return value;
  }
}
