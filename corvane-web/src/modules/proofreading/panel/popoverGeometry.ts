import type {
  EditorProofreadingIssueRects,
  EditorProofreadingIssueTextGeometry,
  EditorProofreadingRect,
  EditorProofreadingTextRange,
} from '../editor/types.ts';

export const PROOFREADING_POPOVER_EDGE_GAP = 8;
const clickTravelLimit = 4;

export interface PointerPoint {
  clientX: number;
  clientY: number;
}

/** The word of an issue that the user has clicked. */
export interface EditorProofreadingPopoverAnchor extends EditorProofreadingTextRange {
  issueId: string;
}

type ContainerRect = Pick<DOMRect, 'top' | 'left'>;

/** Whether a press and its release are a click: a longer way selects text. */
export function isPointerClick(start: PointerPoint, end: PointerPoint): boolean {
  return Math.hypot(end.clientX - start.clientX, end.clientY - start.clientY) <= clickTravelLimit;
}

/** Returns the first issue at a point: where underlines overlap, the one that the panel shows first. */
export function findIssueHitAtPoint({
  clientX,
  clientY,
  issueRects,
  relativeContainer,
}: PointerPoint & {
  issueRects: readonly EditorProofreadingIssueRects[];
  relativeContainer: HTMLElement;
}): string | undefined {
  const container = relativeContainer.getBoundingClientRect();
  const x = clientX - container.left;
  const y = clientY - container.top;
  return issueRects.find(({ rects }) =>
    rects.some(
      ({ top, left, width, height }) =>
        x >= left && x <= left + width && y >= top && y <= top + height,
    ),
  )?.issueId;
}

/** Finds the issue's word that is nearest to a click on its line. */
export function resolvePopoverAnchor(
  issueId: string,
  geometry: EditorProofreadingIssueTextGeometry | undefined,
  { clientX, clientY }: PointerPoint,
): EditorProofreadingPopoverAnchor | undefined {
  if (!geometry) return undefined;
  const candidates = geometry.words.length > 0 ? geometry.words : geometry.fragments;
  let nearest: { range: EditorProofreadingTextRange; distance: number } | undefined;
  for (const { range, rects } of candidates) {
    for (const { top, left, width, height } of rects) {
      if (clientY < top || clientY > top + height) continue;
      const distance = Math.max(left - clientX, clientX - left - width, 0);
      if (!nearest || distance < nearest.distance) nearest = { range, distance };
    }
  }
  return nearest && { issueId, ...nearest.range };
}

/** Returns the box of a range's first line. */
export function getPopoverAnchorRect(
  rects: readonly EditorProofreadingRect[],
  container: ContainerRect,
): EditorProofreadingRect | undefined {
  const [first] = rects;
  if (!first) return undefined;
  const line = rects.filter(
    ({ top, height }) => top < first.top + first.height && top + height > first.top,
  );
  const top = Math.min(...line.map((rect) => rect.top));
  const left = Math.min(...line.map((rect) => rect.left));
  return {
    top: top - container.top,
    left: left - container.left,
    width: Math.max(...line.map((rect) => rect.left + rect.width)) - left,
    height: Math.max(...line.map((rect) => rect.top + rect.height)) - top,
  };
}

/** Keeps the popover between the editor's sides. */
export function getPopoverAnchorPosition(
  { top, height, left }: EditorProofreadingRect,
  overlayWidth: number,
  popoverWidth: number,
): { top: number; height: number; left: number } {
  const rightLimit = Math.max(
    PROOFREADING_POPOVER_EDGE_GAP,
    overlayWidth - popoverWidth - PROOFREADING_POPOVER_EDGE_GAP,
  );
  return { top, height, left: Math.max(PROOFREADING_POPOVER_EDGE_GAP, Math.min(left, rightLimit)) };
}
