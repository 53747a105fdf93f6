/** An element and its ancestors, innermost first. */
export interface PathInfo {
  reversedDOMArray: Element[];
  reversedTagNameArray: string[];
  /** Ends with the first element that has an id. */
  reversedXPathArray: string[];
  xpath: string;
}

/** A form's control named "tagName" hides the form's own. */
function getTagName(element: Element): string {
  if (typeof element.tagName === 'string') return element.tagName.toLowerCase();
  return element instanceof HTMLFormElement ? 'form' : 'unknown';
}

const joinSteps = (steps: readonly string[]) => steps.toReversed().join('/');

export function generatePathInfo(element: Element): PathInfo {
  const elements: Element[] = [];
  const tagNames: string[] = [];
  const steps: string[] = [];
  let hasId = false;
  for (let at: Element | null = element; at; at = at.parentElement) {
    const tagName = getTagName(at);
    elements.push(at);
    tagNames.push(tagName);
    if (hasId) continue;
    const id = at.getAttribute('id');
    hasId = Boolean(id) && at !== document.body && at !== document.documentElement;
    if (hasId) {
      steps.push(`/*[@id="${id}"]`);
      continue;
    }
    const alike = [...(at.parentElement?.children ?? [])].filter(
      (child) => getTagName(child) === tagName,
    );
    steps.push(alike.length > 1 ? `${tagName}[${alike.indexOf(at) + 1}]` : tagName);
  }
  return {
    reversedDOMArray: elements,
    reversedTagNameArray: tagNames,
    reversedXPathArray: steps,
    xpath: `/${joinSteps(steps)}`,
  };
}

/** Reuses what is known of an element for one of its ancestors. */
export function generatePathInfoWithDescendant(element: Element, descendant: PathInfo): PathInfo {
  const index = descendant.reversedDOMArray.indexOf(element);
  if (index < 0) return generatePathInfo(element);
  // The steps end at an id below an ancestor that lies beyond it.
  const steps = descendant.reversedXPathArray.slice(index);
  if (steps.length === 0) return generatePathInfo(element);
  return {
    reversedDOMArray: descendant.reversedDOMArray.slice(index),
    reversedTagNameArray: descendant.reversedTagNameArray.slice(index),
    reversedXPathArray: steps,
    xpath: `/${joinSteps(steps)}`,
  };
}
