import axe, { type ElementContext } from 'axe-core';

/** Returns what axe-core finds, one string per element, once all animations have ended. */
export async function findAccessibilityFaults(context: ElementContext = document.body) {
  await Promise.allSettled(
    document
      .getAnimations()
      .filter((animation) => animation.effect?.getTiming().iterations !== Infinity)
      .map(({ finished }) => finished),
  );
  const rules = {
    // Chromium lets the focus into every area that scrolls, which this rule doesn't know.
    'scrollable-region-focusable': { enabled: false },
    // Menus and toasts render at the end of the body, outside every landmark.
    region: { enabled: false },
  };
  const { violations } = await axe.run(context, { rules });
  return violations.flatMap(({ id, nodes }) =>
    nodes.map((node) => `${id}: ${node.html}\n${node.failureSummary}`),
  );
}
