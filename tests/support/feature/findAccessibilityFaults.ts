import axe, { type ElementContext } from 'axe-core';

/** Returns what axe-core finds, one string per element, once all animations have ended. */
export async function findAccessibilityFaults(context: ElementContext = document.body) {
  await finishAnimations();
  const rules = {
    // Chromium lets the focus into every area that scrolls, which this rule doesn't know.
    'scrollable-region-focusable': { enabled: false },
    // Menus and toasts render at the end of the body, outside every landmark.
    region: { enabled: false },
    // It doesn't see the labels of fields that are scrolled out of view. The rule "label" does.
    'label-title-only': { enabled: false },
  };
  const { violations } = await axe.run(context, { rules });
  return violations.flatMap(({ id, nodes }) =>
    nodes
      .filter((node) => !isNamedOnPurpose(id, node.html))
      .map((node) => `${id}: ${node.html}\n${node.failureSummary}`),
  );
}

/** Text that is still fading in counts as missing, and as too pale. */
async function finishAnimations() {
  const nextFrame = () => new Promise(requestAnimationFrame);
  // An element that has just appeared starts its animation in one of the next frames.
  for (let quietFrames = 0; quietFrames < 3; quietFrames++) {
    await nextFrame();
    const running = document
      .getAnimations()
      .filter(({ playState }) => playState === 'running')
      .filter(({ effect }) => effect?.getTiming().iterations !== Infinity);
    if (running.length > 0) quietFrames = 0;
    await Promise.allSettled(running.map(({ finished }) => finished));
  }
}

/**
 * That rule wants a tree item's children, and a count that is a description, in the name as well. It also wants
 * the visible words side by side there: a day's column shows "Thu 31" of "Thu, Dec 31, 2026".
 */
function isNamedOnPurpose(rule: string, html: string): boolean {
  if (rule !== 'label-content-name-mismatch') return false;
  const startTag = html.slice(0, html.indexOf('>'));
  const [, name = ''] = /aria-label="([^"]*)"/.exec(startTag) ?? [];
  const words = html.replace(/<[^>]*>/g, ' ').match(/\S+/g);
  const hasAllWords = words?.every((word) => name.split(/[\s,]+/).includes(word)) === true;
  return /role="treeitem"|aria-description=/.test(startTag) || hasAllWords;
}
