import { LocalIframe, type LocalIframeConfig } from 'webmail-ravelin';
import {
  acquireFrame,
  type BodyFrame,
  type FrameOptions,
  releaseFrame,
} from '../frame/framePool.ts';

export interface PooledIframeConfig extends LocalIframeConfig {
  cfg_frame_options: FrameOptions;
}

/** The kit's frame, but one that can load nothing except pictures, and that is used again. */
export class PooledIframe extends LocalIframe {
  static override className = 'PooledIframe';

  declare cfg_frame_options: FrameOptions;
  /** Absent while the component's element is not in the document. */
  declare protected bodyFrame: BodyFrame | undefined;

  constructor(config: PooledIframeConfig) {
    super(config);
  }

  override _insertIframe(): HTMLIFrameElement {
    this.bodyFrame = acquireFrame(this.el, this.cfg_frame_options);
    return this.bodyFrame?.element ?? super._insertIframe();
  }

  override _removeIframe(): void {
    if (this.bodyFrame) releaseFrame(this.bodyFrame);
    else super._removeIframe();
  }
}
