/*
 * Puts a frame from the pool in place of the kit's own iframe, by overriding the steps that insert
 * and remove it. Insertion acquires a frame and starts listening to its body events; removal ends
 * the listening and gives the frame back. If the pool yields no frame, both steps fall back to the
 * base class.
 */
import { LocalIframe, type LocalIframeConfig } from 'webmail-ravelin';
import { type BodyEventOptions, listenToBodyEvents } from '../frame/bodyEvents.ts';
import {
  acquireFrame,
  type BodyFrame,
  type FrameOptions,
  releaseFrame,
} from '../frame/framePool.ts';

export interface PooledIframeConfig extends LocalIframeConfig {
  cfg_frame_options: FrameOptions;
  cfg_get_event_options: () => BodyEventOptions;
}

/** The kit's frame, but one that can load nothing except pictures, and that is used again. */
export class PooledIframe extends LocalIframe {
  static override className = 'PooledIframe';

  declare cfg_frame_options: FrameOptions;
  declare cfg_get_event_options: () => BodyEventOptions;
  /** Absent while the component's element is not in the document. */
  declare protected bodyFrame: BodyFrame | undefined;
  declare private stopListening: (() => void) | undefined;

  constructor(config: PooledIframeConfig) {
    super(config);
  }

  override _insertIframe(): HTMLIFrameElement {
    const bodyFrame = acquireFrame(this.el, this.cfg_frame_options);
    if (!bodyFrame) return super._insertIframe();
    const { element, bodyDocument } = bodyFrame;
    this.bodyFrame = bodyFrame;
    this.stopListening = listenToBodyEvents(element, bodyDocument, () =>
      this.cfg_get_event_options(),
    );
    return element;
  }

  override _removeIframe(): void {
    // Comes before the release, so that no listener of this component stays on a frame that is
    // used again.
    this.stopListening?.();
    if (this.bodyFrame) releaseFrame(this.bodyFrame);
    else super._removeIframe();
  }
}
