import { InsertionSpacer, InsertionStrip } from './comboboxStyles.ts';
import { useHoverAndDraggingOver } from './useHoverAndDraggingOver.ts';

/** The place before the first tag, which opens a gap for what is typed or dropped there. */
export function InsertionArea({ canOpen }: { canOpen: boolean }) {
  const { isHovered, hoverProps } = useHoverAndDraggingOver();
  const isOpen = isHovered && canOpen;
  return (
    <>
      <InsertionStrip {...hoverProps} data-insertion-area data-open={isOpen || undefined} />
      <InsertionSpacer data-open={isOpen || undefined} />
    </>
  );
}
