/*
 * Gives the extensions an element over the whole page to draw in. The component renders it and
 * hands its ref to the hook, whose effect mounts the overlays once the element and the host exist.
 * A change of the list or the host cleans up the old overlays before mounting again.
 */
import { type RefObject, useEffect, useRef } from 'react';
import { styled } from 'styled-components';
import type { ExtensionEntry, ExtensionHost } from './extensionTypes.ts';
import { useAccountExtensions } from './useAccountExtensions.ts';
import { useExtensionCorvane } from './useExtensionCorvane.ts';

/**
 * Lets the pointer through, so the page underneath stays usable.
 */
const Layer = styled.div`
  position: fixed;
  inset: 0;
  z-index: 10000;
  pointer-events: none;
`;

export function useExtensionOverlay({
  allExtensions,
  corvane,
  containerRef,
}: {
  allExtensions: readonly ExtensionEntry[];
  corvane: ExtensionHost | undefined;
  containerRef: RefObject<HTMLElement | null>;
}): void {
  useEffect(() => {
    const container = containerRef.current;
    if (!corvane || !container) return;
    // An extension without an overlay leaves undefined in the list, which the cleanup skips.
    const cleanups = allExtensions.map(({ extension }) =>
      extension.overlay?.mount(container, corvane),
    );
    return () => {
      for (const cleanup of cleanups) cleanup?.();
    };
  }, [allExtensions, corvane, containerRef]);
}

/** The layer above the whole page on which the current account's extensions draw. */
export function ExtensionOverlay() {
  const containerRef = useRef<HTMLDivElement>(null);
  const extensions = useAccountExtensions();
  useExtensionOverlay({ ...extensions, corvane: useExtensionCorvane(extensions), containerRef });
  return <Layer ref={containerRef} aria-hidden data-extension-overlay />;
}
