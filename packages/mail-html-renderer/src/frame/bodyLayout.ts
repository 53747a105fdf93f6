import type { PreviewColorPolicy } from '../darkMode/applyMailBodyAutoDarkMode.ts';
import { baseStyles } from './bodyStyles.ts';
import { createFitToWidth } from './fitToWidth.ts';
import { createTableSizing } from './tableSizing.ts';

export interface RenderedBody {
  bodyDocument: Document;
  view: Window;
  /** Laying it out several times would block the page. */
  isLarge: boolean;
  /** Fits the frame's height to its content. */
  measure: () => void;
  colorPolicy: PreviewColorPolicy | undefined;
}

/** How a view fits a body to the width of its frame. */
export interface BodyLayout {
  /** The base styles, over which the mail's own win. */
  styles: string;
  /** Called for each rendered body. */
  start: (body: RenderedBody) => {
    /** Called before each measurement. Returns the zoom of the body. */
    fit: () => number;
    stop?: () => void;
  };
}

/** Shrinks the whole mail when it is a little too wide. */
export const zoomingLayout: BodyLayout = {
  styles: baseStyles,
  start({ bodyDocument, view, isLarge }) {
    const syncTableSizing = createTableSizing(bodyDocument.body, view);
    const fitToWidth = isLarge ? () => 1 : createFitToWidth(bodyDocument);
    return {
      fit() {
        syncTableSizing();
        return fitToWidth();
      },
    };
  },
};
