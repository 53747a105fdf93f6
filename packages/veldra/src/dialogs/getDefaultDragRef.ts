export interface DragOptions {
  dragArea?: unknown;
  noopOnly?: boolean;
  getDragDom?: () => HTMLElement | null | undefined;
  onFirstDragging?: () => void;
}

/** The state of a layer that can be dragged, before its first drag. */
export const getDefaultDragRef = ({
  dragArea,
  noopOnly,
  getDragDom = () => undefined,
  onFirstDragging = () => undefined,
}: DragOptions = {}) => ({
  startTop: 0,
  startRight: 0,
  domStartTop: 0,
  domStartRight: 0,
  maxTop: 0,
  maxRight: 0,
  minTop: 0,
  minRight: 0,
  endTop: undefined as number | undefined,
  endRight: undefined as number | undefined,
  dragging: false,
  firstDragging: false,
  dragArea,
  noopOnly,
  getDragDom,
  onFirstDragging,
});
