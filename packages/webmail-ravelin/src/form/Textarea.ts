import { extend } from '../class/extend.ts';
import * as domUtils from '../dom/domUtils.ts';
import { Textbox, type TextboxConfig } from './Textbox.ts';

/** A text box with several lines. Its values are not trimmed by default. */
export class Textarea extends Textbox {
  static override className = 'Textarea';

  constructor(config: TextboxConfig) {
    super(extend(config, { cfg_trim: 0 as const }));
  }

  /** The height of the whole element, with its padding and border. */
  setHeight(pixels: number): void {
    const frame = domUtils.getOuterHeight(this.el) - domUtils.getHeight(this.el);
    domUtils.setHeight(this.input, pixels - frame);
  }
}
