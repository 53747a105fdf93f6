/*
 * Shows its children in a popover element that opens when the component mounts and closes when it
 * unmounts. One layout effect does the opening: it shows the element, has an Aligner place it,
 * moves the focus, and listens for the browser closing it. Later changes of placement go to the
 * same Aligner through a second effect, so the popup never reopens for them. A closing by the
 * browser only reaches the caller through `onClose`; the caller is then expected to stop rendering
 * the layer.
 */
import { type ComponentProps, type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { styled } from 'styled-components';
import { mergeRestProps, splitStyleAnchorContent } from '../props/mergeProps.ts';
import { COLORS } from '../theme/colors.ts';
import { floatingSurface } from '../theme/floatingSurface.ts';
import { Aligner, arrowClass } from './Aligner.ts';
import type { Placement, PlacementOffset } from './placement.ts';

/**
 * `inset` and the two edges replace the browser's own centring of popovers, so that the Aligner's
 * coordinates start at the corner. `display` is set only while open, because setting it
 * unconditionally would show a closed popover.
 */
const Anchor = styled.div`
  ${floatingSurface}
  position: absolute;
  inset: auto;
  top: 0;
  left: 0;
  width: max-content;
  max-width: min(480px, calc(100vw - 32px));
  height: auto;
  overflow: visible;
  font-weight: 400;
  line-height: 20px;
  text-align: start;
  white-space: normal;
  cursor: default;

  &:popover-open {
    display: flex;
    flex-direction: column;
  }
`;

/**
 * Without `min-height: 0` this flex item would not shrink below its content, and the height that
 * the Aligner gives the anchor would make the content overflow instead of scroll.
 */
const Scroller = styled.div`
  flex: auto;
  min-height: 0;
  border-radius: inherit;
`;

/**
 * A square clipped to its top left half, whose corner is the tip. Turned by 45 degrees the tip
 * points up, by 225 down. The Aligner sets `data-side` and `--along`; the latter is the tip's
 * distance from the popup's left or top edge.
 */
const Arrow = styled.span`
  position: absolute;
  width: 10px;
  height: 10px;
  border: solid ${COLORS.Line};
  border-width: 1px 0 0 1px;
  background: ${COLORS.Background_Float};
  clip-path: polygon(0 0, 100% 0, 0 100%);

  &[data-side='top'] {
    top: -6px;
    left: var(--along);
    rotate: 45deg;
    translate: -50%;
  }

  &[data-side='bottom'] {
    bottom: -6px;
    left: var(--along);
    rotate: 225deg;
    translate: -50%;
  }

  &[data-side='left'] {
    top: var(--along);
    left: -6px;
    rotate: -45deg;
    translate: 0 -50%;
  }

  &[data-side='right'] {
    top: var(--along);
    right: -6px;
    rotate: 135deg;
    translate: 0 -50%;
  }
`;

const focusable =
  '[tabindex="0"], a[href], button:enabled, input:enabled, select:enabled, textarea:enabled';

interface AnchoredLayerProps extends ComponentProps<'div'> {
  getTrigger: () => HTMLElement | null | undefined;
  anchorRef?: RefObject<HTMLDivElement | null>;
  placement: Placement;
  placementOffset: PlacementOffset;
  animation?: boolean;
  hasArrow?: boolean;
  /** A hint leaves the open menus alone, and doesn't take the focus. */
  isHint?: boolean;
  /** The user has pressed Escape or clicked elsewhere. */
  onClose: () => void;
  onAligned?: () => void;
}

/**
 * A popup in the browser's top layer, beside its trigger for as long as it is mounted. Of several,
 * Escape closes the one on top.
 */
export function AnchoredLayer({
  getTrigger,
  anchorRef: callersRef,
  placement,
  placementOffset: [main, secondary],
  animation = false,
  hasArrow = false,
  isHint = false,
  onClose,
  onAligned,
  children,
  ...rest
}: AnchoredLayerProps) {
  const ownRef = useRef<HTMLDivElement>(null);
  const anchorRef = callersRef ?? ownRef;
  const content = useRef<HTMLDivElement>(null);
  const aligner = useRef<Aligner>(null);
  // The opening effect runs once, so its listeners read the callbacks from here; captured
  // directly, they would stay those of the first render.
  const latest = useRef({ getTrigger, onClose, onAligned });
  useLayoutEffect(() => {
    latest.current = { getTrigger, onClose, onAligned };
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: opens once; updatePlacement does the rest.
  useLayoutEffect(() => {
    const anchor = anchorRef.current;
    const trigger = getTrigger();
    if (!anchor || !trigger) return;
    // Read before the popover is shown, since showing it can move the focus to an autofocus
    // element.
    const previousFocus = document.activeElement;
    // Must come before aligning: a closed popover isn't rendered and has no size to measure.
    anchor.showPopover({ source: trigger });
    const current = new Aligner({
      refTrigger: () => latest.current.getTrigger(),
      refAnchor: () => anchor,
      refContent: () => content.current,
      placement,
      placementOffset: [main, secondary],
      animation,
    });
    aligner.current = current;
    // Registered before `align`, which emits at once when there is no animation.
    current.on('after-align', () => latest.current.onAligned?.());
    current.align();
    const stopAligning = current.keepAlign();
    // An editor that has opened a menu from elsewhere keeps the focus.
    if (!isHint && trigger.contains(previousFocus)) {
      content.current?.querySelector<HTMLElement>(focusable)?.focus({ preventScroll: true });
    }

    // Runs on "beforetoggle", while the popup is still shown and the focus still inside it. If the
    // user has already focused something else, the focus stays there.
    const restoreFocus = ({ newState }: { newState: string }) => {
      if (newState !== 'closed' || !anchor.contains(document.activeElement)) return;
      if (previousFocus instanceof HTMLElement) previousFocus.focus({ preventScroll: true });
    };
    const reportClosing = ({ newState }: ToggleEvent) => {
      if (newState === 'closed') latest.current.onClose();
    };
    // Escape is for the popup alone, also while the focus is elsewhere.
    const keepEscape = (event: KeyboardEvent) => {
      const isInside = event.target instanceof Node && anchor.contains(event.target);
      if (event.key === 'Escape' && !isInside) event.stopPropagation();
    };
    anchor.addEventListener('beforetoggle', restoreFocus);
    anchor.addEventListener('toggle', reportClosing);
    window.addEventListener('keydown', keepEscape, { capture: true });
    // The order matters. The "toggle" listener goes first, so that hiding the popover here doesn't
    // report a closing to the caller. The "beforetoggle" listener goes last, because `hidePopover`
    // needs it to return the focus.
    return () => {
      window.removeEventListener('keydown', keepEscape, { capture: true });
      anchor.removeEventListener('toggle', reportClosing);
      stopAligning();
      current.revertAlign();
      current.destruct();
      aligner.current = null;
      if (anchor.matches(':popover-open')) anchor.hidePopover();
      anchor.removeEventListener('beforetoggle', restoreFocus);
    };
  }, []);

  useEffect(() => {
    const current = aligner.current;
    // Compares the numbers, not the array, which may be a new one at each render. Right after
    // mounting they are equal, so the popup isn't placed twice.
    const [oldMain, oldSecondary] = current?.placementOffset ?? [];
    const isSame =
      current?.placement === placement && oldMain === main && oldSecondary === secondary;
    if (!isSame) current?.updatePlacement(placement, [main, secondary]);
  }, [placement, main, secondary]);

  const [anchorProps, contentProps] = splitStyleAnchorContent(rest);
  return (
    <Anchor
      {...anchorProps}
      ref={anchorRef}
      popover={isHint ? 'hint' : 'auto'}
      onKeyDown={(event) => event.key === 'Escape' && event.stopPropagation()}
    >
      {hasArrow && <Arrow className={arrowClass} />}
      <Scroller>
        <div ref={content} {...mergeRestProps(contentProps, 'vlx-popover')}>
          {children}
        </div>
      </Scroller>
    </Anchor>
  );
}
