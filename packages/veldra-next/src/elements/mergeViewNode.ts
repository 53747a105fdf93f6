/*
 * Combines an element that a caller passes with a component's default one, which fills the gaps.
 * `mergeViewNode` looks for the place where the element types match, `mergeSameType` joins
 * properties, references and keys there, and properties that hold elements go back through
 * `mergeViewNode`. `renderViewNode` first resolves a render function and then usually takes the
 * same path.
 */
import {
  cloneElement,
  isValidElement,
  type ReactElement,
  type ReactNode,
  type Ref,
  type RefCallback,
} from 'react';
import type { Props } from '../props/mergeProps.ts';

type ViewElement = ReactElement<Props & { ref?: Ref<unknown> }>;

const isElement = (node: unknown): node is ViewElement => isValidElement(node);

function setRef(ref: Ref<unknown>, value: unknown): (() => void) | undefined {
  if (typeof ref !== 'function') {
    if (ref) ref.current = value;
    return undefined;
  }
  const cleanup = ref(value);
  return typeof cleanup === 'function' ? cleanup : undefined;
}

function combineRefs(...refs: Ref<unknown>[]): RefCallback<unknown> {
  return (value) => {
    const cleanups = refs.map((ref) => setRef(ref, value));
    return () => {
      // React calls this cleanup instead of passing null to the combined reference, so those that
      // returned no cleanup are cleared here.
      for (const [index, ref] of refs.entries()) {
        const cleanup = cleanups[index];
        if (cleanup) cleanup();
        else setRef(ref, null);
      }
    };
  };
}

/**
 * Fills in what a caller's element leaves open with the properties of a component's default one.
 * `depth` says how many levels down the caller's element may hold the element that is meant.
 */
export function mergeViewNode(
  target: ReactNode,
  source: ReactNode,
  depth = 0,
  remainingDepth = depth,
): ReactNode {
  if (target === null) return null;
  if (target === undefined) return source;
  if (!isElement(target) || !isElement(source)) return target;
  if (target.type === source.type) return mergeSameType(target, source, depth);
  const { children } = target.props;
  // With a `depth` of 2, a button in a span in a div is found: 2 remain at the div, 1 at the span,
  // and equal types merge even at 0. Several children or text end the search.
  if (remainingDepth <= 0 || !isElement(children)) return target;
  return cloneElement(target, {
    children: mergeViewNode(children, source, depth, remainingDepth - 1),
  });
}

function mergeSameType(target: ViewElement, source: ViewElement, depth: number): ReactNode {
  const { ref: targetRef, ...own } = target.props;
  const { ref: sourceRef, ...defaults } = source.props;
  const merged: Props = {};
  for (const [name, value] of Object.entries(defaults)) {
    merged[name] = mergeElementProp(name, own[name], value, depth);
  }
  const ref = targetRef && sourceRef ? combineRefs(sourceRef, targetRef) : (targetRef ?? sourceRef);
  const key = target.key ?? source.key;
  // The clone keeps properties that only the target has. `cloneElement` would turn a null key into
  // the string "null", so a key is passed only if there is one.
  return cloneElement(target, { ...merged, ...(ref && { ref }), ...(key !== null && { key }) });
}

/**
 * Apart from `style`, only undefined counts as missing: an own null or `className` replaces the
 * default.
 */
function mergeElementProp(name: string, own: unknown, value: unknown, depth: number): unknown {
  if (name === 'style') return { ...(value as object), ...(own as object) };
  if (own === undefined) return value;
  if (isElement(own) && isElement(value)) return mergeViewNode(own, value, depth);
  // The merged function returns nothing, so the results of both sides are lost.
  if (typeof own === 'function' && typeof value === 'function') {
    // The component acts first, so that its caller sees the outcome.
    return (...args: unknown[]) => {
      value(...args);
      own(...args);
    };
  }
  return own;
}

/** What a caller passes to customise an element: an element, or a function of the component's data. */
export type RenderValue<Data> =
  ReactNode | ((data: Data) => ReactNode | ((defaultNode: ReactNode) => ReactNode));

export function renderViewNode<Data>(
  render: RenderValue<Data>,
  defaultNode: ReactNode,
  data: Data,
  depth = 2,
): ReactNode {
  const rendered = typeof render === 'function' ? render(data) : render;
  // This function gets the default node and decides alone: its result isn't merged.
  if (typeof rendered === 'function') return rendered(defaultNode);
  return mergeViewNode(rendered, defaultNode, depth);
}
