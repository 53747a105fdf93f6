type DomPath = readonly Element[];

/** The elements from just below the root down to the element. */
export function getDOMPath(element: Element, root: Element = document.body): Element[] {
  const path: Element[] = [];
  for (let current: Element | null = element; current; current = current.parentElement) {
    if (current === root) break;
    path.unshift(current);
  }
  return path;
}

/** The first elements at which two paths part, and what they have in common before. */
export function getTraverseRootsByDOMPath(
  one: DomPath,
  two: DomPath,
): { roots: [Element | undefined, Element | undefined]; prefix: Element[] } {
  const length = Math.min(one.length, two.length);
  for (let index = 0; index < length; index += 1) {
    if (one[index] !== two[index]) {
      return { roots: [one[index], two[index]], prefix: one.slice(0, index) };
    }
  }
  const last = one[length - 1];
  return { roots: [last, last], prefix: one.slice(0, length) };
}

export interface TraverseOptions {
  startPath?: DomPath;
  endPath?: DomPath;
  /** The path of the element itself. */
  rootPath?: DomPath;
  isStarted?: boolean;
  isEnded?: boolean;
}

export interface VisitResult<Context> {
  stopTraverse?: boolean;
  /** For the children, beside what their parent passes on. */
  context?: Partial<Context>;
}

interface Progress {
  isStarted: boolean;
  isEnded: boolean;
}

/** Whether an element at this depth is the end of the path, or lies inside it. */
const isWithin = (rootPath: DomPath, child: Element, path: DomPath) =>
  path.length > 0 &&
  (path.length <= rootPath.length
    ? rootPath[path.length - 1] === path.at(-1)
    : path.length === rootPath.length + 1 && path.at(-1) === child);

/** Visits the elements from a start to an end in the order of the page. */
export function traverseDOMTree<Context extends object>(
  root: Element,
  visit: (element: Element, context: Partial<Context>) => VisitResult<Context>,
  parentContext: Partial<Context> = {},
  options: TraverseOptions = {},
): Progress {
  const { startPath = [], endPath = [], rootPath = [] } = options;
  let progress: Progress = {
    isStarted: options.isStarted ?? false,
    isEnded: options.isEnded ?? false,
  };
  const result = visit(root, parentContext);
  if (result.stopTraverse) return progress;
  const context = { ...parentContext, ...result.context };
  const depth = rootPath.length;
  for (const child of root.children) {
    const isOnStartPath = startPath[depth] === child;
    const isAtEnd = isWithin(rootPath, child, endPath);
    if (progress.isEnded && !isAtEnd) break;
    if (!progress.isStarted && !isOnStartPath) continue;
    progress = traverseDOMTree(child, visit, context, {
      startPath,
      endPath,
      rootPath: [...rootPath, child],
      isStarted: progress.isStarted || startPath.length === depth + 1,
      isEnded: progress.isEnded || isAtEnd,
    });
  }
  return progress;
}
