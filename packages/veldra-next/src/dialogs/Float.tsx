/*
 * Renders a layer through a portal and keeps it at a place in the window with an aligner. One
 * effect creates the aligner when the layer appears and destroys it when it goes; a second passes
 * on changes of the placement in between. Both share the aligner through a ref, which is null
 * while the layer is hidden.
 */
import { type ComponentProps, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { styled } from 'styled-components';
import { createAligner } from '../modal/createAligner.ts';
import type { EdgePlacement, WindowPlacement } from '../modal/placementAligner.ts';
import { mergeRestProps } from '../props/mergeProps.ts';

const Wrapper = styled.div`
  position: fixed;
  z-index: 1000;
  top: 0;
  left: 0;

  &[data-full-screen] {
    width: 100vw;
    height: 100vh;
  }
`;

/** Keeps a layer at its place, which may change. */
function createFloatAligner(element: HTMLElement, placement: WindowPlacement) {
  // An aligner is made for one placement, so a change destroys the old one before the next takes
  // over the element.
  let aligner = createAligner(element, placement);
  return {
    setPlacement(next: WindowPlacement) {
      aligner.destroy();
      aligner = createAligner(element, next);
    },
    destroy: () => aligner.destroy(),
  };
}

export interface FloatProps extends ComponentProps<'div'> {
  placement?: 'full-screen' | 'center' | EdgePlacement;
  visible?: boolean;
  getContainer?: () => HTMLElement | null | undefined;
}

/**
 * The full size comes from the stylesheet through a data attribute; the aligner is just told to
 * centre the layer.
 */
const toWindowPlacement = (placement: NonNullable<FloatProps['placement']>) =>
  placement === 'full-screen' ? 'center' : placement;

/** A layer at a place in the window. */
export function Float({
  placement,
  visible = false,
  getContainer,
  children,
  ref,
  ...rest
}: FloatProps) {
  const wrapper = useRef<HTMLDivElement>(null);
  const aligner = useRef<ReturnType<typeof createFloatAligner>>(null);
  // Has no dependency list, so the caller's ref is set again after each render and becomes null
  // once the layer is hidden.
  useImperativeHandle<HTMLDivElement | null, HTMLDivElement | null>(ref, () => wrapper.current);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of the placement is for the aligner.
  useLayoutEffect(() => {
    if (!visible || !wrapper.current || !placement) return;
    aligner.current = createFloatAligner(wrapper.current, toWindowPlacement(placement));
    return () => {
      aligner.current?.destroy();
      aligner.current = null;
    };
  }, [visible]);

  // A placement may be an object built anew on each render. As a string, equal contents give an
  // equal key and leave the aligner alone.
  const placementKey = JSON.stringify(placement);
  const alignedKey = useRef(placementKey);
  // biome-ignore lint/correctness/useExhaustiveDependencies: an equal record is no change.
  useLayoutEffect(() => {
    if (placementKey === alignedKey.current) return;
    // Recorded even while the layer is hidden. No aligner exists then, and the next opening
    // creates one from the placement of that render.
    alignedKey.current = placementKey;
    if (placement) aligner.current?.setPlacement(toWindowPlacement(placement));
  }, [placementKey]);

  if (!visible) return null;
  return createPortal(
    <Wrapper
      {...mergeRestProps(rest, 'vlx-float')}
      ref={wrapper}
      data-full-screen={placement === 'full-screen' || undefined}
    >
      {children}
    </Wrapper>,
    getContainer?.() ?? document.body,
  );
}
