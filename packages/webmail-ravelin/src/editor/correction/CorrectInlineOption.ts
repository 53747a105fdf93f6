/*
 * Turns clicks in a small layer over the text into one of two events, `AcceptCorrect` or
 * `IgnoreCorrect`, and leaves acting on them to whoever listens.
 */
import { createClass } from '../../class/createClass.ts';
import { extend } from '../../class/extend.ts';
import { ClickHandler } from '../../component/ClickHandler.ts';
import { MsdnPreventMix } from '../../component/MsdnPreventMix.ts';
import { OutsideClickHandler } from '../../component/OutsideClickHandler.ts';
import { InlineLayer, type InlineLayerConfig } from '../../layers/InlineLayer.ts';

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    AcceptCorrect: undefined;
    IgnoreCorrect: undefined;
  }
}

/** Offers a correction. Its markup is `correctInlineOptionTpl`. */
export class CorrectInlineOption extends createClass({
  Extends: InlineLayer,
  Implements: [ClickHandler, OutsideClickHandler, MsdnPreventMix],
}) {
  static override className = 'CorrectInlineOption';

  constructor(config: InlineLayerConfig) {
    super(extend(config, { cfg_remove_on_dispose: 1 as const }));
  }

  override domClickHandler(value: string): void {
    // Neither event carries data, so a listener has to know by itself which correction is meant;
    // `SmartCorrect` binds the hit when it creates the option.
    if (value === 'accept_correct') this.fire('AcceptCorrect');
    if (value === 'ignore_correct') this.fire('IgnoreCorrect');
  }
}
