import { escapeHtmlEntities } from 'corvane-utils';
import { Deferred } from 'webmail-ravelin';
import type { PreviewColorPolicy } from '../darkMode/applyMailBodyAutoDarkMode.ts';
import type { RenderedBody } from '../frame/bodyLayout.ts';
import { setSelectionLock } from '../frame/bodyStyles.ts';
import { createFitToWidth } from '../frame/fitToWidth.ts';
import { showBody } from '../frame/showBody.ts';
import { createTableSizing } from '../frame/tableSizing.ts';
import type { BodySourceOptions } from '../prepare/prepareBody.ts';
import { copyWithoutScaling } from './copyWithoutScaling.ts';
import {
  getParentClientWidth,
  processScaleOrFixTable,
  updateTableCellWrapAfterScale,
} from './frameScaling.ts';
import { showNodePreview } from './NodePreviewDialog.ts';
import { olderBodyStyles } from './olderBodyStyles.ts';
import { PooledIframe, type PooledIframeConfig } from './PooledIframe.ts';
import { addPreviewButtons } from './previewButton.ts';
import { hasCutOffText } from './scaling/fixWidths.ts';
import { ScaleProcessor, scaleProcessorDefine } from './scaling/ScaleProcessor.ts';
import { collectTableCellWrapEligibleTables } from './tableCellWrap/eligibleTables.ts';
import {
  createTableCellWrapStyleController,
  type TableCellWrapStyleController,
} from './tableCellWrap/wrapClippedCells.ts';

const scalableSelector = 'img, table, [style*="width"]';
/** Several images of a mail tend to arrive together. */
const scaleDelayMs = 50;
/** What a body may take before its first paint; the rest follows in small tasks. */
const firstPassMs = 12;

export interface MailData {
  html: boolean;
  body: string;
}

export interface MailBodyIframeConfig extends PooledIframeConfig {
  cfg_source_options?: BodySourceOptions;
  cfg_auto_dark_mode?: boolean;
  cfg_allow_scale?: boolean;
  cfg_disable_table_scale?: boolean;
  /** Lets the cells of tables with a fixed width wrap where their text would be cut off. */
  cfg_enable_table_cell_wrap?: boolean;
  /** Returns the quoted part of a body. */
  cfg_query_quote_func?: (body: HTMLElement) => Element | null | undefined;
  /** The button that shows a scaled table in its own size. Without a label there is none. */
  cfg_preview_label?: string;
  cfg_on_height_change: (height: number) => void;
}

/** The frame of the older view. It fits tables and pictures to its width one by one. */
export class MailBodyIframe extends PooledIframe {
  static override className = 'MailBodyIframe';

  declare cfg_source_options: BodySourceOptions | undefined;
  declare cfg_auto_dark_mode: boolean | undefined;
  declare cfg_allow_scale: boolean | undefined;
  declare cfg_disable_table_scale: boolean | undefined;
  declare cfg_enable_table_cell_wrap: boolean | undefined;
  declare cfg_query_quote_func: MailBodyIframeConfig['cfg_query_quote_func'];
  declare cfg_preview_label: string | undefined;
  declare cfg_on_height_change: (height: number) => void;

  declare __oScaleProcessor: ScaleProcessor | null;
  declare __oTableCellWrapStyleController: TableCellWrapStyleController | null;
  declare __oTableCellWrapEligibleTables: Set<HTMLTableElement> | null;
  declare __nLastScaleTableDelayId: number | undefined;
  /** Gives a preview of a part of the body the body's colours. */
  declare applyNodePreviewColorPolicy: PreviewColorPolicy | undefined;

  declare private mailData: MailData;
  declare private isSelectionLocked: boolean;
  declare private quote: Element | undefined;
  declare private measure: (() => void) | undefined;
  declare private sizeTimer: number | undefined;
  declare private stopShowing: (() => void) | undefined;

  constructor(config: MailBodyIframeConfig) {
    super(config);
  }

  override initialize(config: MailBodyIframeConfig): void {
    super.initialize(config);
    this.mailData = { html: true, body: '' };
    this.isSelectionLocked = false;
    this.__oScaleProcessor = null;
    this.__oTableCellWrapStyleController = null;
    this.__oTableCellWrapEligibleTables = null;
  }

  /** What the next `reloadContent` shows. */
  setMailData(mailData: MailData, options: { disableBodySelection?: boolean } = {}): void {
    this.mailData = mailData;
    this.isSelectionLocked = options.disableBodySelection ?? false;
  }

  syncDisableBodySelection(isLocked: boolean): void {
    this.isSelectionLocked = isLocked;
    if (this.bodyFrame) setSelectionLock(this.bodyFrame.bodyDocument, isLocked);
  }

  /** Resolves when the whole mail is in the frame. A later call overtakes this one. */
  reloadContent(): Deferred {
    const rendered = new Deferred();
    const { bodyFrame, mailData } = this;
    if (!bodyFrame) return rendered.reject();
    this.stopShowing?.();
    this.stopShowing = showBody(bodyFrame, {
      ...this.cfg_source_options,
      html: mailData.html ? mailData.body : `<pre>${escapeHtmlEntities(mailData.body)}</pre>`,
      autoDarkMode: this.cfg_auto_dark_mode ?? false,
      layout: { styles: olderBodyStyles, start: (body) => this.#startLayout(body) },
      isSelectionLocked: () => this.isSelectionLocked,
      onRendered: (body) => {
        this._afterRenderIframe(body);
        rendered.resolve();
      },
      onHeightChange: (height) => this.cfg_on_height_change(height),
    });
    return rendered;
  }

  /** Called with each new body before it is measured. Its owner can replace this. */
  _afterRenderIframe(_body: HTMLElement): void {
    // Nothing to do without an owner.
  }

  /** Fits the frame's height to the body. With `cancelEvent`, no other scaling follows. */
  adaptiveSize({ delay = 0, cancelEvent = false } = {}): void {
    clearTimeout(this.sizeTimer);
    if (delay > 0) {
      this.sizeTimer = window.setTimeout(() => this.adaptiveSize({ cancelEvent }), delay);
    } else if (cancelEvent) {
      this.measure?.();
    } else {
      this.#requestMeasure();
    }
  }

  /** Whether the earlier mail in the body is shown; it can be folded. */
  hasShowQuote(): boolean {
    return this.quote?.checkVisibility() ?? true;
  }

  override dispose(): void {
    clearTimeout(this.sizeTimer);
    clearTimeout(this.__nLastScaleTableDelayId);
    this.stopShowing?.();
    super.dispose();
  }

  #requestMeasure(): void {
    const { FIX_IFRAME_SIZE: type } = scaleProcessorDefine;
    if (this.__oScaleProcessor) {
      this.__oScaleProcessor.pushTask({ type, handler: () => this.measure?.() });
    } else {
      this.measure?.();
    }
  }

  #startLayout({ bodyDocument, view, isLarge, measure, colorPolicy }: RenderedBody) {
    const { body } = bodyDocument;
    const syncTableSizing = createTableSizing(body, view);
    const fitToWidth = isLarge ? () => 1 : createFitToWidth(bodyDocument);
    let fitted: string | undefined;
    const onCopy = (event: ClipboardEvent) => copyWithoutScaling(event, bodyDocument);
    bodyDocument.addEventListener('copy', onCopy, true);
    this.measure = measure;
    this.applyNodePreviewColorPolicy = colorPolicy;

    return {
      fit: () => {
        syncTableSizing();
        // The owner changes the body after it is rendered, so this waits until it is measured.
        if (!this.__oScaleProcessor && !body.querySelector(scalableSelector)) return fitToWidth();
        this.__oScaleProcessor ??= this.#createProcessor(body, !isLarge);
        const room = `${getParentClientWidth(this)}/${this.hasShowQuote()}`;
        if (room !== fitted) {
          fitted = room;
          body.style.removeProperty('zoom');
          this.#fitContent(this.__oScaleProcessor, body);
        }
        // For what is too wide without being a table or a picture.
        return fitToWidth();
      },
      stop: () => {
        bodyDocument.removeEventListener('copy', onCopy, true);
        this.__oScaleProcessor?.dispose();
        this.__oScaleProcessor = null;
        this.measure = undefined;
      },
    };
  }

  #createProcessor(body: HTMLElement, canScale: boolean): ScaleProcessor {
    this.__oTableCellWrapStyleController = createTableCellWrapStyleController();
    this.__oTableCellWrapEligibleTables =
      this.cfg_enable_table_cell_wrap && canScale ? collectTableCellWrapEligibleTables(body) : null;
    const processor = new ScaleProcessor({
      cfg_scale_parent: body,
      cfg_allow_scale: canScale && this.cfg_allow_scale !== false,
      cfg_disable_table_scale: this.cfg_disable_table_scale,
      cfg_query_quote_func: this.cfg_query_quote_func,
    });
    processor.analyseParent();
    this.quote = processor.analyseQuote();
    return processor;
  }

  /** Runs all stages for a new width, as far as possible before the browser paints. */
  #fitContent(processor: ScaleProcessor, body: HTMLElement): void {
    const width = getParentClientWidth(this);
    const hasShowQuote = this.hasShowQuote();
    for (const name of ['ResizeScale', 'StartScale', 'FixTable', 'FinishWatch'])
      processor.off(name);
    processor.processFixAllBlockWidth(body, width);
    processor.processScaleImage(hasShowQuote);
    processor.processFixTableWidth(hasShowQuote);
    const isFixed = processor.runWaitingTasks(firstPassMs);
    if (isFixed && hasCutOffText(body)) processor.processFixTableChildrenHeight(hasShowQuote);
    processor.processScale(hasShowQuote, width);
    if (isFixed && processor.runWaitingTasks(firstPassMs)) this.#finishPass(body);

    processor.on('ResizeScale', () => this.#requestMeasure());
    processor.on('StartScale', () => processScaleOrFixTable(this, scaleDelayMs, true));
    processor.on('FixTable', () => processScaleOrFixTable(this, scaleDelayMs, false));
    processor.on('FinishWatch', () => this.#finishPass(body));
  }

  #finishPass(body: HTMLElement): void {
    updateTableCellWrapAfterScale(this);
    const { cfg_preview_label: label } = this;
    if (!label) return;
    addPreviewButtons(body, label, (node) => {
      showNodePreview({
        node,
        frameOptions: this.cfg_frame_options,
        eventOptions: this.cfg_get_event_options(),
        colorPolicy: this.applyNodePreviewColorPolicy,
      });
    });
  }
}
