/*
 * Turns the leaves of a text into React elements. `renderText` takes them from `renderLeaves`,
 * which hands each leaf, or each run of leaves joined during a composition, to `renderLeaf`. There
 * the text gets its span, and the `renderMark` hook wraps one layer around it for each mark. The
 * offset of a leaf in its text runs through all of this and becomes part of its key.
 */
import isDeepEqual from 'fast-deep-equal';
import {
  type CSSProperties,
  createElement,
  Fragment,
  type ReactElement,
  type ReactNode,
} from 'react';
import { COMPOSING_MARK, type EngineController } from '../../engine/index.ts';
import type { Element, Leaf, Mark, Text } from '../../model/index.ts';
import { useControllerStatic } from '../controllerContext.ts';
import { bindKey } from '../dom/keyRegistry.ts';
import { OSTRAND_EMPTY, Selector } from '../dom/Selector.ts';

interface LeafComponentProps {
  leafKey: string;
  style?: CSSProperties;
  'data-ostrand-mark'?: string;
  children: ReactNode;
}

/**
 * A plain function, so that unmarked leaves need no component of their own. The remaining props
 * are spread last and can therefore replace the attributes above them.
 */
const createLeaf = (
  controller: EngineController,
  { leafKey, children, ...props }: LeafComponentProps,
): ReactElement => (
  <span
    ref={bindKey(controller, leafKey)}
    data-testid={leafKey}
    {...{ [Selector.key]: leafKey, [Selector.leaf]: 'true' }}
    {...props}
  >
    {children}
  </span>
);

/** Mark renderers may give it further properties. */
export const LeafComponent = (props: LeafComponentProps): ReactNode =>
  createLeaf(useControllerStatic(), props);

const withoutComposing = (marks: readonly Mark[]) =>
  marks.filter(({ type }) => type !== COMPOSING_MARK.type);

/**
 * The key matters once leaves are joined, since their pieces are then passed on as an array.
 */
function renderLeafText({ text, marks }: Leaf, offset: number): ReactNode {
  const content = text === '' ? OSTRAND_EMPTY : text;
  if (!marks.some(({ type }) => type === COMPOSING_MARK.type)) return content;
  return (
    <u key={offset} {...{ [Selector.composing]: 'true' }}>
      {content}
    </u>
  );
}

/** The first mark is rendered closest to the text. */
export function renderLeaf(
  controller: EngineController,
  parent: Element,
  text: Text,
  leaf: Leaf,
  content: ReactNode,
  offset: number,
): ReactNode {
  const leafKey = `${text.key}:${offset}`;
  const composing = controller.value.composing !== '';
  const marks = withoutComposing(leaf.marks);
  // Most leaves have no marks, and a long text has many of them.
  if (marks.length === 0) return createLeaf(controller, { leafKey, children: content });
  let rendered: ReactNode = <LeafComponent leafKey={leafKey}>{content}</LeafComponent>;
  for (const mark of marks) {
    // Each round needs its own constant. If `children` returned `rendered` itself, it would give
    // the outermost element after the loop, which would then contain itself.
    const inner: ReactNode = rendered;
    const props = { parent, node: text, offset, composing, mark, marks, text: leaf.text };
    // A mark that no plug-in renders adds no layer.
    rendered = controller.run('renderMark', { ...props, children: () => inner }) ?? inner;
  }
  return rendered;
}

/** Composed text shares the element of the text around it: a new one would end the composition. */
export function renderLeaves(
  parent: Element,
  text: Text,
  controller: EngineController,
): ReactNode[] {
  const { leaves } = text;
  const isComposing = controller.value.composing !== '';
  const rendered: ReactNode[] = [];
  let offset = 0;
  for (let index = 0; index < leaves.length; index += 1) {
    const first = leaves[index];
    if (!first) break;
    const start = offset;
    const content = [renderLeafText(first, start)];
    offset += first.text.length;
    // Marks are compared without the composing one, and their order counts. While composing, the
    // leaves `ab`, `c` (composing) and `d` become one leaf at offset 0 with three pieces, the
    // middle one in a `u` with key 2.
    const marks = isComposing ? withoutComposing(first.marks) : [];
    for (
      let next = leaves[index + 1];
      isComposing && next && isDeepEqual(withoutComposing(next.marks), marks);
      next = leaves[index + 1]
    ) {
      content.push(renderLeafText(next, offset));
      offset += next.text.length;
      // Skips the leaf that was just joined, so that the outer loop goes on behind the run.
      index += 1;
    }
    const children = content.length === 1 ? content[0] : content;
    rendered.push(renderLeaf(controller, parent, text, first, children, start));
  }
  return rendered;
}

/**
 * The leaves go by their place, not by a key: typing moves those behind it to other offsets, but
 * changes nothing in them.
 */
export const renderText = (
  parent: Element,
  text: Text,
  controller: EngineController,
): ReactElement<object> =>
  createElement(Fragment, { key: text.key }, ...renderLeaves(parent, text, controller));
