/*
 * Turns a click on one of three paste choices into an event. The value of the click is looked up
 * in a table and the event found there is fired. What then happens to the pasted text is up to the
 * listener.
 */
import { createClass } from '../../../class/createClass.ts';
import { extend } from '../../../class/extend.ts';
import { ClickHandler } from '../../../component/ClickHandler.ts';
import { MsdnPreventMix } from '../../../component/MsdnPreventMix.ts';
import {
  OutsideClickHandler,
  type OutsideClickMembers,
} from '../../../component/OutsideClickHandler.ts';
import { InlineLayer, type InlineLayerConfig } from '../../../layers/InlineLayer.ts';

declare module '../../../events/KitEvents.ts' {
  interface KitEvents {
    KeepFormat: undefined;
    KeepPlain: undefined;
    MatchStyle: undefined;
  }
}

const events = {
  keep_format: 'KeepFormat',
  keep_plain: 'KeepPlain',
  match_style: 'MatchStyle',
} as const;

/** What to do with the format of pasted text. Its markup is `pasteOptionTpl`. */
export class InlinePasteOption extends createClass({
  Extends: InlineLayer,
  Implements: [ClickHandler, MsdnPreventMix, OutsideClickHandler],
}) {
  static override className = 'InlinePasteOption';

  constructor(config: InlineLayerConfig & Partial<OutsideClickMembers>) {
    super(extend(config, { cfg_remove_on_dispose: 1 as const }));
  }

  override domClickHandler(value: string): void {
    // `keep_plain` fires KeepPlain, for example, while a value without an entry, such as `close`,
    // fires nothing.
    if (value in events) this.fire(events[value as keyof typeof events]);
  }
}
