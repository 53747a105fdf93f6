import { type MouseEvent as ReactMouseEvent, useEffect, useEffectEvent, useState } from 'react';
import { hasTextSelectLikeIntersection, type Point } from './hasTextSelectLikeIntersection.ts';

/** A shorter way is a click. */
const MinDistance = 7;
const PrimaryButtonOnly = 1;

/** Marks tags with the mouse, from a press beside them on. */
export function useComboboxMouseSelectHelper({
  getTagElements,
  onSelect,
}: {
  getTagElements: () => ReadonlyMap<string, Element>;
  onSelect: (keys: string[]) => void;
}) {
  const [anchor, setAnchor] = useState<Point>();
  const getElements = useEffectEvent(getTagElements);
  const select = useEffectEvent(onSelect);

  useEffect(() => {
    if (!anchor) return;
    // Read once, because each reading after a change of the marks would lay the page out again.
    let boxes: [string, DOMRect][] | undefined;
    const forgetBoxes = () => {
      boxes = undefined;
    };
    const stop = () => setAnchor(undefined);
    const follow = ({ buttons, clientX: x, clientY: y }: MouseEvent) => {
      if (buttons !== PrimaryButtonOnly) return stop();
      if (Math.hypot(x - anchor.x, y - anchor.y) < MinDistance) return;
      boxes ??= [...getElements()].map(([key, element]) => [key, element.getBoundingClientRect()]);
      const marked = boxes.filter(([, box]) =>
        hasTextSelectLikeIntersection(box, anchor, { x, y }),
      );
      select(marked.map(([key]) => key));
    };
    document.addEventListener('mouseup', stop, true);
    document.addEventListener('mousemove', follow, true);
    document.addEventListener('scroll', forgetBoxes, true);
    return () => {
      document.removeEventListener('mouseup', stop, true);
      document.removeEventListener('mousemove', follow, true);
      document.removeEventListener('scroll', forgetBoxes, true);
    };
  }, [anchor]);

  return ({ target, clientX, clientY }: ReactMouseEvent) => {
    // A press on a tag begins a drag.
    const isOnTag = target instanceof Element && target.closest('[draggable="true"]');
    if (!isOnTag) setAnchor({ x: clientX, y: clientY });
  };
}
