import { findElement } from './findElement.ts';
import type { SanitizerProfile } from './profiles.ts';
import { sanitizeHtmlToDocument, sanitizeNodes } from './sanitizeHtml.ts';

const maxElementsPerStep = 500;
/** Further down, an element is sanitised at once with all it holds. */
const maxSplitDepth = 12;
const placeholderAttribute = 'data-sanitizer-step';

/**
 * Like `sanitizeHtmlToDocument`, for a large body: yields every few milliseconds, so that the caller
 * can let the page react.
 */
export function* sanitizeHtmlInSteps(
  html: string,
  profile: SanitizerProfile,
): Generator<undefined, Document> {
  const source = new DOMParser().parseFromString(html, 'text/html');
  yield;
  // What is taken out leaves a placeholder, and the rest is a small document.
  const body = findElement(source, 'body');
  const parts = body ? splitContent(body) : [];
  yield;
  const result = sanitizeHtmlToDocument(findElement(source, 'html') ?? '', profile);
  const placeholders = result.body.querySelectorAll(`wbr[${placeholderAttribute}]`);
  for (const placeholder of placeholders) {
    const part = parts[Number(placeholder.getAttribute(placeholderAttribute))];
    placeholder.replaceWith(...(part ? sanitizeNodes(part, profile) : []));
    yield;
  }
  return result;
}

function splitContent(body: Element): ChildNode[][] {
  const parts: ChildNode[][] = [];

  function takeOut(nodes: ChildNode[]) {
    const placeholder = document.createElement('wbr');
    placeholder.setAttribute(placeholderAttribute, `${parts.length}`);
    nodes[0]?.before(placeholder);
    for (const node of nodes) node.remove();
    if (nodes.length > 0) parts.push(nodes);
  }

  function split(parent: Element, depth: number) {
    let nodes: ChildNode[] = [];
    let elements = 0;
    for (const node of [...parent.childNodes]) {
      const inside = node instanceof HTMLElement ? node.getElementsByTagName('*').length : 0;
      if (node instanceof HTMLElement && inside > maxElementsPerStep && depth < maxSplitDepth) {
        takeOut(nodes);
        [nodes, elements] = [[], 0];
        split(node, depth + 1);
        continue;
      }
      nodes.push(node);
      elements += inside + 1;
      if (elements < maxElementsPerStep) continue;
      takeOut(nodes);
      [nodes, elements] = [[], 0];
    }
    takeOut(nodes);
  }

  split(body, 0);
  return parts;
}
