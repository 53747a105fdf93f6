import { parseMailHtml } from 'corvane-utils/dom';

const wrapperClass = 'quintel-article';
const wrapperSelector = `.${wrapperClass}`;
/** Shallower wrappers stay, since a mail's style sheet may select on them. */
const maxPreservedDepth = 32;
const meaningfulSelector = ':not(div:empty, span:empty, br)';

export function isMeaningfulDirectChild(node: Node): boolean {
  if (node.nodeType === Node.TEXT_NODE) {
    return (node.textContent ?? '').replace(/[\u200B-\u200D\uFEFF]/g, '').trim() !== '';
  }
  return (
    node instanceof Element && !node.matches(wrapperSelector) && node.matches(meaningfulSelector)
  );
}

/** The document editor wraps its export once more with every reply, which leaves deep empty shells. */
export function unwrapEmptyNestedQuintelArticles(html: string): string {
  if (!html.includes(wrapperClass)) return html;
  const { root, serialize } = parseMailHtml(html);
  const depths = new Map<Element | null | undefined, number>();
  const shells = [...root.querySelectorAll(wrapperSelector)].filter((wrapper) => {
    const depth = (depths.get(wrapper.parentElement?.closest(wrapperSelector)) ?? 0) + 1;
    depths.set(wrapper, depth);
    return (
      depth > maxPreservedDepth &&
      !wrapper.getAttribute('style')?.trim() &&
      wrapper.classList.length === 1 &&
      ![...wrapper.childNodes].some(isMeaningfulDirectChild)
    );
  });
  if (shells.length === 0) return html;
  for (const shell of shells) shell.replaceWith(...shell.childNodes);
  return serialize();
}
