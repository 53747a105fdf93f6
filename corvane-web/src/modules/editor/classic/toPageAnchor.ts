import type { SuggestionAnchor } from '../suggestions/SuggestionPanel.tsx';

/** Where something in a frame is in the page around it. */
export function toPageAnchor(
  inFrame: SuggestionAnchor,
  iframe: HTMLIFrameElement,
): SuggestionAnchor {
  return {
    getBoundingClientRect() {
      const { left, top } = iframe.getBoundingClientRect();
      const { x, y, width, height } = inFrame.getBoundingClientRect();
      return new DOMRect(x + left, y + top, width, height);
    },
  };
}
