import { type FrameDocValues, frameDocTpl, type IframeValues } from '../templates/frames.ts';
import { Component, type ComponentConfig } from './Component.ts';
import { createFrame } from './createFrame.ts';

export interface LocalIframeConfig extends ComponentConfig {
  cfg_iframe_values?: IframeValues;
}

/** A frame in the component's element whose document the page writes itself. */
export class LocalIframe extends Component {
  static override className = 'LocalIframe';

  declare cfg_iframe_values: LocalIframeConfig['cfg_iframe_values'];
  declare private iframe: HTMLIFrameElement;

  constructor(config: LocalIframeConfig) {
    super(config);
  }

  override initialize(config: LocalIframeConfig): void {
    super.initialize(config);
    this.iframe = this._insertIframe();
  }

  /** Puts the frame into the component's element. */
  _insertIframe(): HTMLIFrameElement {
    const iframe = createFrame(this.cfg_iframe_values);
    this.el.append(iframe);
    return iframe;
  }

  _removeIframe(): void {
    this.iframe.remove();
  }

  getIframe(): HTMLIFrameElement {
    return this.iframe;
  }

  getBody(): HTMLElement | undefined {
    return this.iframe.contentDocument?.body;
  }

  /** Replaces the whole document, with all listeners on its body. */
  writeDocument(values: FrameDocValues): void {
    const frameDocument = this.iframe.contentDocument;
    if (!frameDocument) return;
    frameDocument.open();
    frameDocument.write(frameDocTpl(values));
    frameDocument.close();
  }

  override dispose(): void {
    this._removeIframe();
    super.dispose();
  }
}
