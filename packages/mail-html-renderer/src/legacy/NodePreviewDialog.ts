/*
 * Opens a dialog with a copy of one element of a mail body, freed from the scaling that the body's
 * view applied. showNodePreview hands the dialog a NodePreviewIframe as its component, and that
 * frame copies the element along with the source's head, so the mail's styles come too. Whenever
 * the dialog fixes its position, it first lets the frame size itself.
 */
import {
  AutoHideClickHandler,
  createClass,
  Dialog,
  type DialogConfig,
  domUtils,
  nodePreviewTpl,
} from 'webmail-ravelin';
import type { PreviewColorPolicy } from '../darkMode/applyMailBodyAutoDarkMode.ts';
import type { BodyEventOptions } from '../frame/bodyEvents.ts';
import type { FrameOptions } from '../frame/framePool.ts';
import { PooledIframe, type PooledIframeConfig } from './PooledIframe.ts';
import { previewButtonClass } from './previewButton.ts';
import { clearNodeScale, restoreBlockWidths, scaledAttribute } from './scaling/fixWidths.ts';

const pageMargin = 48;

interface NodePreviewIframeConfig extends PooledIframeConfig {
  cfg_node: HTMLElement;
  cfg_color_policy?: PreviewColorPolicy;
}

/** Shows a copy of one element of a mail body, with the styles of the body. */
class NodePreviewIframe extends PooledIframe {
  static override className = 'NodePreviewIframe';

  declare cfg_node: HTMLElement;
  declare cfg_color_policy: PreviewColorPolicy | undefined;

  constructor(config: NodePreviewIframeConfig) {
    super(config);
  }

  override initialize(config: NodePreviewIframeConfig): void {
    super.initialize(config);
    const target = this.bodyFrame?.bodyDocument;
    const source = this.cfg_node.ownerDocument;
    if (!target) return;
    // Without the deep flag, importNode copies an element and its attributes but no children. So
    // html and body keep the classes and inline styles that the mail's rules may depend on, and
    // the rest of the mail stays out.
    const root = target.importNode(source.documentElement);
    const body = target.importNode(source.body);
    const node = target.importNode(this.cfg_node, true);
    for (const scaled of node.querySelectorAll<HTMLElement>(`[${scaledAttribute}]`)) {
      clearNodeScale(scaled);
    }
    for (const button of node.querySelectorAll(`.${previewButtonClass}`)) button.remove();
    restoreBlockWidths(node);
    // A zoom copied from the source body would scale the preview as well.
    body.style.removeProperty('zoom');
    body.append(node);
    // Nodes are copied, not their markup: parsing again could undo the sanitising.
    root.append(target.importNode(source.head, true), body);
    target.documentElement.replaceWith(root);
    // The policy takes a whole document, so it runs once the copied root is in place.
    this.cfg_color_policy?.(target);
    // Takes over the blending of the frame that the node came from, which showBody sets to
    // 'lighten' for an inverted body that is not large.
    this.getIframe().style.mixBlendMode =
      (source.defaultView?.frameElement as HTMLElement | null)?.style.mixBlendMode ?? '';
  }

  /** As large as the element, within the window. */
  fitSize(): void {
    const root = this.bodyFrame?.bodyDocument.documentElement;
    if (!root) return;
    const { style } = this.el;
    // Starts from the full room so that an earlier, narrower width does not affect the
    // measurement. In a window 1000 pixels wide this is 1000 - 2 * 48 = 904; a table of 600 then
    // narrows it to 600, and one of 1200 leaves it at 904. Without a table the measured width is 0
    // and the full room stays.
    style.width = `${innerWidth - 2 * pageMargin}px`;
    const width = Math.ceil(this.bodyFrame?.bodyDocument.querySelector('table')?.offsetWidth ?? 0);
    if (width > 0) style.width = `${Math.min(width, innerWidth - 2 * pageMargin)}px`;
    style.maxHeight = `${innerHeight - 2 * pageMargin}px`;
    // Read after the width is set, since the width decides how the text wraps.
    this.getIframe().style.height = `${root.scrollHeight}px`;
  }
}

/** Shows a part of a mail body in its own size. A press outside it closes it. */
export class NodePreviewDialog extends createClass({
  Extends: Dialog,
  Implements: [AutoHideClickHandler],
}) {
  static override className = 'NodePreviewDialog';

  constructor(config: DialogConfig) {
    super({ cfg_content_render: nodePreviewTpl, ...config });
  }

  override renderLayer(renderArgs?: object) {
    const rendering = super.renderLayer(renderArgs);
    const close = domUtils.find(this.el, '[_clk="close"]');
    close?.setAttribute('role', 'button');
    close?.setAttribute('tabindex', '0');
    // In the dark theme, the frame is blended and would lie above it.
    close?.style.setProperty('z-index', '1');
    // The template's own white doesn't suit the dark theme.
    close?.style.setProperty('background-color', 'var(--dt-color-background-elevated)');
    return rendering;
  }

  override domClickHandler(value: string): void {
    if (value === 'close') this.hide();
  }

  override _fixPosition(): unknown {
    const frame = this.getComponent();
    // The size has to be settled before the base class works out the position.
    if (frame instanceof NodePreviewIframe) frame.fitSize();
    return super._fixPosition();
  }
}

export function showNodePreview(preview: {
  node: HTMLElement;
  frameOptions: FrameOptions;
  eventOptions: BodyEventOptions;
  colorPolicy: PreviewColorPolicy | undefined;
}): NodePreviewDialog {
  const { eventOptions } = preview;
  // Refers to the dialog declared below, which works because it runs on a click, after the
  // assignment. A link such as "#top" leaves the preview open.
  const onElementClick: BodyEventOptions['onElementClick'] = (event, link) => {
    eventOptions.onElementClick?.(event, link);
    // What a link opens would lie behind the dialog.
    if (link.href && !link.href.startsWith('#')) dialog.hide();
  };
  const dialog = new NodePreviewDialog({
    cfg_component: {
      type: NodePreviewIframe,
      args: {
        cfg_node: preview.node,
        cfg_frame_options: preview.frameOptions,
        cfg_get_event_options: () => ({ ...eventOptions, onElementClick }),
        cfg_color_policy: preview.colorPolicy,
      },
    },
  });
  dialog.show();
  return dialog;
}
