import { cloneElement, isValidElement, type ReactNode, type Ref } from 'react';

/** Properties by name. `undefined` means that one isn't set; null is a value. */
export type Props = Record<string, unknown>;

type Handler = (...args: unknown[]) => unknown;

const isHandler = (value: unknown): value is Handler => typeof value === 'function';
/** Null counts as a style without entries. */
const isRecord = (value: unknown): value is Props | null =>
  typeof value === 'object' && !Array.isArray(value);

export const mergeClassName = (...names: readonly string[]): string =>
  [...new Set(names.flatMap((name) => name.split(/\s+/)))].filter(Boolean).join(' ');

/** The target wins, except that class names are joined, styles combined and handlers chained. */
export function mergeProp(key: string, target: unknown, source: unknown): unknown {
  if (target === undefined) return source;
  if (source === undefined) return target;
  if (key === 'className' && typeof target === 'string' && typeof source === 'string') {
    return mergeClassName(target, source);
  }
  if (key === 'style' && isRecord(target) && isRecord(source)) return { ...source, ...target };
  if (isHandler(target) && isHandler(source)) {
    return (...args: unknown[]) => {
      target(...args);
      source(...args);
    };
  }
  return target;
}

/** Removes what isn't set, in place. */
export function cleanProps<Record extends Props>(props: Record): Record {
  for (const key of Object.keys(props)) if (props[key] === undefined) delete props[key];
  return props;
}

/** The properties of both, merged by `mergeProp`. */
export function mergeProps(target: Props, source: Props): Props {
  const merged: Props = { ...target };
  for (const key of Object.keys(source)) merged[key] = mergeProp(key, target[key], source[key]);
  return cleanProps(merged);
}

/** The target's own properties, each merged with the other record's. */
export function absorbProps(target: Props, from: Props): Props {
  const merged: Props = {};
  for (const key of Object.keys(target)) merged[key] = mergeProp(key, target[key], from[key]);
  return cleanProps(merged);
}

/** The properties of a component's root: what its caller has passed on, and the component's own. */
export function mergeRestProps(
  rest: Props,
  className?: string,
  style?: object,
  handlers: Readonly<Record<string, unknown>> = {},
): Props {
  return mergeProps(rest, { className, style, ...handlers });
}

const markNames = ['data-testid', 'data-role'] as const;

function continueMarks(rest: Props, end: string): Props {
  const marks: Props = {};
  for (const name of markNames) {
    const mark = rest[name];
    if (typeof mark === 'string') marks[name] = `${mark}${end}`;
  }
  return marks;
}

/** The marks of a part of the component, by which tests find it. */
export const proxyRestProps = (rest: Props, name: string): Props =>
  continueMarks(rest, `__${name}`);

/** The marks of an item of a list. */
export const spreadRestProps = (rest: Props, key: string): Props => ({
  ...continueMarks(rest, `_${key}`),
  'data-item-key': key,
});

/** Clones an element with further properties, which win. Returns anything else as it is. */
export function cloneViewNode(node: ReactNode, { ref, ...props }: Props): ReactNode {
  if (!isValidElement<Props & { ref?: Ref<unknown> }>(node)) return node;
  const merged = absorbProps(props, node.props);
  return cloneElement(node, { ...merged, ...(ref !== undefined && { ref: ref as Ref<unknown> }) });
}

/** Where a popover is placed takes its caller's stacking order; its content takes all else. */
export function splitStyleAnchorContent(rest: Props): [anchor: Props, content: Props] {
  const { style } = rest;
  if (!isRecord(style) || typeof style?.zIndex !== 'number') return [{}, { ...rest }];
  const { zIndex, ...others } = style;
  return [{ style: { zIndex } }, { ...rest, style: others }];
}
