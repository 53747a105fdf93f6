import type { ScaleProcessor } from './scaling/ScaleProcessor.ts';
import {
  allowClippedTableCellsToWrap,
  type TableCellWrapStyleController,
} from './tableCellWrap/wrapClippedCells.ts';

/** What the scaling uses of `MailBodyIframe`. */
interface ScaledFrame {
  cfg_enable_table_cell_wrap: boolean | undefined;
  objectDisposed: boolean;
  __oScaleProcessor: ScaleProcessor | null;
  __oTableCellWrapStyleController: TableCellWrapStyleController | null;
  __oTableCellWrapEligibleTables: ReadonlySet<HTMLTableElement> | null;
  __nLastScaleTableDelayId: number | undefined;
  getIframe(): HTMLIFrameElement;
  getBody(): HTMLElement | undefined;
  hasShowQuote(): boolean;
  adaptiveSize(options: { cancelEvent: boolean }): void;
}

/** The width that the page has for the frame. */
export function getParentClientWidth(frame: ScaledFrame): number {
  return frame.getIframe().parentElement?.clientWidth ?? 0;
}

/**
 * Starts the scaling, or the fixing of table widths. Of several delayed requests, only the last one
 * runs, whichever of the two it is.
 */
export function processScaleOrFixTable(frame: ScaledFrame, delay: number, isScale: boolean): void {
  if (delay > 0) {
    clearTimeout(frame.__nLastScaleTableDelayId);
    frame.__nLastScaleTableDelayId = window.setTimeout(() => {
      if (!frame.objectDisposed) processScaleOrFixTable(frame, 0, isScale);
    }, delay);
    return;
  }
  const processor = frame.__oScaleProcessor;
  if (isScale) processor?.processScale(frame.hasShowQuote(), getParentClientWidth(frame));
  else processor?.processFixTableWidth(frame.hasShowQuote());
}

/** Runs when the scaling has settled, so that no intermediate layout is measured. */
export function updateTableCellWrapAfterScale(frame: ScaledFrame): void {
  const body = frame.getBody();
  const { __oTableCellWrapStyleController, __oTableCellWrapEligibleTables } = frame;
  if (frame.cfg_enable_table_cell_wrap !== true || !body) return;
  if (!__oTableCellWrapStyleController || !__oTableCellWrapEligibleTables) return;
  const hasChanged = allowClippedTableCellsToWrap({
    body,
    eligibleTables: __oTableCellWrapEligibleTables,
    styleController: __oTableCellWrapStyleController,
  });
  if (hasChanged) frame.adaptiveSize({ cancelEvent: true });
}
