import { isElement, isText } from './nodeTypes.ts';
import {
  hasTranslatableText,
  hasTranslatableTextInNodes,
  skippedSubtreeTags,
} from './translatableText.ts';

/** Elements that flow inside a line: they are translated together with the text around them. */
export const inlineTags: ReadonlySet<string> = new Set(
  `a abbr acronym b bdi bdo big br cite code data del dfn em font i img ins kbd label mark nobr o:p
  q rp rt ruby s samp small span strike strong sub sup time tt u var wbr`.split(/\s+/),
);

/** Block elements that can be translated as a whole. */
export const candidateHostTags: ReadonlySet<string> = new Set(
  `address article aside blockquote caption center dd div dt figcaption footer h1 h2 h3 h4 h5 h6
  header legend li main nav p pre section summary td th`.split(/\s+/),
);

/** Any block element: what holds one is looked into instead of being translated as a whole. */
export const candidateHostSelector = [
  ...candidateHostTags,
  ...'details dl fieldset figure form hr ol table ul'.split(' '),
].join();

/**
 * Finds the elements that are translated one by one, in document order. Text that stands beside
 * blocks is moved into a new `span` for that.
 */
export function collectSegmentHosts(root: Element): Element[] {
  const containers = elementsAround(root.querySelectorAll(candidateHostSelector), root);
  const hosts: Element[] = [];

  const examine = (element: Element) => {
    let run: ChildNode[] = [];
    const endRun = () => {
      const [first] = run;
      if (first && hasTranslatableTextInNodes(run)) {
        const host = element.ownerDocument.createElement('span');
        first.before(host);
        for (const node of run) host.append(node);
        hosts.push(host);
      }
      run = [];
    };

    for (const node of [...element.childNodes]) {
      if (isText(node)) run.push(node);
      if (!isElement(node)) continue;
      const isContainer = containers.has(node);
      if (!isContainer && inlineTags.has(node.localName)) {
        run.push(node);
        continue;
      }
      endRun();
      if (skippedSubtreeTags.has(node.localName)) continue;
      if (!isContainer && candidateHostTags.has(node.localName)) {
        if (hasTranslatableText(node)) hosts.push(node);
      } else {
        examine(node);
      }
    }
    endRun();
  };
  examine(root);
  return hosts;
}

/** All elements between the root and any of the given ones, each visited only once. */
function elementsAround(elements: Iterable<Element>, root: Element): Set<Element> {
  const around = new Set<Element>();
  for (const element of elements) {
    let parent = element.parentElement;
    while (parent && parent !== root && !around.has(parent)) {
      around.add(parent);
      parent = parent.parentElement;
    }
  }
  return around;
}
