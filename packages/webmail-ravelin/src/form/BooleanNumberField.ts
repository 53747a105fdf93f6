import { createClass } from '../class/createClass.ts';
import { booleanFieldMix } from './booleanFieldMix.ts';
import { NumberField, type NumberFieldConfig } from './NumberField.ts';

/** A number box whose check box is on while it has a text. */
export class BooleanNumberField extends createClass({
  Extends: NumberField,
  Implements: [booleanFieldMix],
}) {
  static override className = 'BooleanNumberField';

  constructor(config: NumberFieldConfig) {
    super(config);
  }

  override afterInitialize(): void {
    const update = () => this.toggleMixRecord(this.getInputValue(this.cfg_trim) !== '');
    this.bindTextChange(update);
    super.afterInitialize();
  }
}
