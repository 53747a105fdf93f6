/*
 * Paints a thin bar at each end of the user's own selection. Each painted part of the selection
 * compares its ends with those of the whole, so that a bar appears only where the whole selection
 * starts or ends. A mounted bar puts its element in the mobile state's edge cells, from which
 * others can measure it.
 */
import { type CSSProperties, useCallback } from 'react';
import type { EngineController } from '../../engine/index.ts';
import { type AnyPoint, isSamePoint } from '../../model/index.ts';
import type { AppearanceRecord } from '../caret/appearances.ts';
import { CURSOR_EDGE_MAX_HEIGHT, type PlainRect } from '../dom/geometry.ts';
import {
  getShouldRenderH5Controls,
  getShouldRenderHandles,
  type HandleType,
} from './mobileState.ts';

/** The width of the bar at an end of the selection, in pixels. */
export const EDGE_WIDTH = 2;
export const HANDLE_COLOR = 'rgb(0 110 255)';

const barStyle: CSSProperties = {
  position: 'absolute',
  width: EDGE_WIDTH,
  background: HANDLE_COLOR,
  pointerEvents: 'none',
};

interface EdgeProps {
  type: HandleType;
  appearance: readonly PlainRect[];
  point: AnyPoint;
  controller: EngineController;
}

/**
 * Stands in for a part without rectangles, so that the bar still has a position and a height of 0.
 */
const noRect: PlainRect = { left: 0, top: 0, width: 0, height: 0 };

/** The bar at one end of the selection. */
export function SelectionEdge({ type, appearance, point, controller }: EdgeProps) {
  const isStart = type === 'start';
  // The start belongs to the first rectangle and the end to the last.
  const rect = appearance.at(isStart ? 0 : -1) ?? noRect;
  // At an edge point the rectangle can be far taller than a line, so the bar is capped. A capped
  // start bar stays at the top of the rectangle, an end bar at its bottom.
  const height = point.isEdgePoint ? Math.min(rect.height, CURSOR_EDGE_MAX_HEIGHT) : rect.height;
  // A bar that isn't shown is only transparent. It stays in the layout and can still be measured.
  const isShown = point.isTextPoint || getShouldRenderH5Controls(controller);
  // Kept stable between renders, since React would otherwise detach and attach the bar each time.
  const bind = useCallback(
    (element: HTMLElement | null) => {
      const cell = controller.getState().mobile?.edgeRef[type];
      if (!cell) return;
      cell.current = element;
      return () => {
        // Another bar may have taken the cell before this one goes, and its element must not be
        // wiped out.
        if (cell.current === element) cell.current = null;
      };
    },
    [controller, type],
  );
  return (
    <span
      ref={bind}
      data-testid={`ostrand-handle-${type}`}
      style={{
        ...barStyle,
        left: rect.left + (isStart ? 0 : rect.width) - EDGE_WIDTH / 2,
        top: isStart ? rect.top : rect.top + rect.height - height,
        height,
        opacity: isShown ? 1 : 0,
      }}
    />
  );
}

interface WidgetsProps {
  controller: EngineController;
  record: AppearanceRecord;
}

/** The bars at those ends of the selection that are painted here. */
export function SelectionWidgets({ controller, record }: WidgetsProps) {
  const { document, selection } = controller.value;
  const { appearance, isRemote, partSelection } = record;
  // An appearance with a height of its own is a single rectangle and not a list, so it has no
  // first and last one to put bars at.
  if (isRemote || selection.isCollapsed || 'height' in appearance) return null;
  if (!getShouldRenderHandles(controller)) return null;
  const whole = selection.sort(document);
  const part = partSelection.sort(document);
  // In a selection painted in three parts, the first gives the start bar, the last the end bar and
  // the middle one neither. A selection within one part gets both there.
  return (['start', 'end'] as const)
    .filter((type) => isSamePoint(part[type], whole[type]))
    .map((type) => {
      const props = { type, appearance, controller, point: whole[type] };
      return <SelectionEdge key={type} {...props} />;
    });
}
