/*
 * Shows a bar for a picture and translates its use into events, without changing the picture
 * itself. Clicks become the events in the table below, and a typed width or height becomes a size
 * event with both sides. The picture is asked for anew each time. After a change from elsewhere,
 * refreshSizeValues has to be called for the inputs to show it.
 */
import { createClass } from '../../class/createClass.ts';
import { extend } from '../../class/extend.ts';
import { ClickHandler } from '../../component/ClickHandler.ts';
import { MsdnPreventMix } from '../../component/MsdnPreventMix.ts';
import * as domUtils from '../../dom/domUtils.ts';
import { InlineLayer, type InlineLayerConfig } from '../../layers/InlineLayer.ts';
import type { ImageSize } from './imageCommands.ts';

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    ResizeImageInput: ImageSize;
    ZoominImage: undefined;
    ZoomoutImage: undefined;
    RestoreImage: undefined;
    RotateLeft: undefined;
    RotateRight: undefined;
    RemoveImage: undefined;
    SelectImage: undefined;
    LinkImage: undefined;
  }
}

/**
 * The keys are the click values that the bar's buttons pass to domClickHandler.
 */
const events = {
  zoomin: 'ZoominImage',
  zoomout: 'ZoomoutImage',
  restore: 'RestoreImage',
  rotateleft: 'RotateLeft',
  rotateright: 'RotateRight',
  remove: 'RemoveImage',
  select: 'SelectImage',
  link: 'LinkImage',
} as const;

export interface InlineQuickImageConfig extends InlineLayerConfig {
  cfg_get_image_func: () => HTMLImageElement;
}

/** The bar above a picture. */
export class InlineQuickImage extends createClass({
  Extends: InlineLayer,
  Implements: [ClickHandler, MsdnPreventMix],
}) {
  static override className = 'InlineQuickImage';

  declare cfg_get_image_func: () => HTMLImageElement;

  constructor(config: InlineQuickImageConfig) {
    super(extend(config, { cfg_remove_on_dispose: 1 as const }));
  }

  override afterInitialize(): void {
    super.afterInitialize();
    this.refreshSizeValues();
    this.on('change', ({ target }) => this.submitSize(target as HTMLInputElement));
  }

  override domClickHandler(value: string): void {
    if (value in events) this.fire(events[value as keyof typeof events]);
  }

  refreshSizeValues(): void {
    const { width, height } = this.cfg_get_image_func();
    for (const [name, value] of Object.entries({ width, height })) {
      // A host's own bar may have none.
      const input = domUtils.find(this.el, `input[name=${name}]`) as HTMLInputElement | null;
      if (input) input.value = String(value);
    }
  }

  /** The other side follows, so that the picture keeps its proportions. */
  private submitSize({ name, value }: HTMLInputElement): void {
    // The scale comes from the side that was typed. With a picture of 400 by 300, a width of 200
    // gives 200 / 400 = 0.5, so the event carries 200 by 150.
    const { width, height } = this.cfg_get_image_func();
    const entered = Number.parseInt(value, 10);
    // The condition is negated as a whole so that NaN, from an empty or non-numeric entry, fails
    // it too. A side of 0, as with a picture that isn't loaded, would make the scale useless. The
    // inputs then go back to the current size.
    if (!(entered > 0 && width > 0 && height > 0)) {
      this.refreshSizeValues();
      return;
    }
    const scale = entered / (name === 'width' ? width : height);
    this.fire('ResizeImageInput', {
      width: Math.round(width * scale),
      height: Math.round(height * scale),
    });
  }
}
