/*
 * Renders the tree of nodes, with a memoized component for each block, while texts are rendered
 * along with their block. `renderNode` creates the element, the component gets the view of its
 * node from the controller, and `useRenderedNode` passes attributes and a `children` callback to
 * the `renderNode` hook; that callback calls `renderNode` for the next level. Work is saved by
 * comparing nodes by identity, both in `memo` and in the elements kept from the last render. A
 * changed node must therefore be a new object, or its change won't show.
 */
import { memo, type ReactElement, type ReactNode, useMemo, useReducer, useRef } from 'react';
import { type EngineController, getSelectedChildren, type ViewOfNode } from '../../engine/index.ts';
import {
  Block,
  type Document,
  type Element,
  type Node,
  type NodePath,
  Text,
  type Value,
} from '../../model/index.ts';
import { Selector } from '../dom/Selector.ts';
import { useHot } from '../hooks/useHot.ts';
import { useIsFolded } from '../hooks/useIsFolded.ts';
import { useNodeStyle } from '../hooks/useNodeStyle.ts';
import type { VirtualizeResult } from '../hooks/useVirtualize.ts';
import { renderText } from './Leaf.tsx';
import { VirtualizePlaceholder } from './VirtualizePlaceholder.tsx';

export interface NodeComponentProps {
  controller: EngineController;
  value: Value;
  /** The view document. */
  document: Document;
  parent: Element;
  /**
   * The node of the model. What gets rendered is its view, which the component asks the controller
   * for.
   */
  node: Node;
  /** Where the node was when it rendered last. */
  path: NodePath;
  composing: string;
  /**
   * Whether it lies among the selected children of its parent.
   */
  isSelected: boolean;
  /**
   * An invisible node is still rendered; this reaches `useNodeStyle` and the blocks below.
   */
  visible?: boolean;
  prevValue?: Value | undefined;
  /** Which of a long document's blocks are in the page. */
  virtualize?: VirtualizeResult | null;
}

type NodeElement = ReactElement<Partial<NodeComponentProps>>;

export function renderNode(
  controller: EngineController,
  value: Value,
  document: Document,
  parent: Element,
  node: Node,
  path: NodePath,
  isSelected: boolean,
  visible = true,
  prevValue?: Value,
): NodeElement {
  // A text renders with its block: it needs nothing of what a block listens to.
  if (node instanceof Text) {
    // There is no component that could ask for the view of a text, so it happens here.
    const { node: text } = controller.getView(node, document, false);
    return renderText(parent, text as Text, controller);
  }
  const { composing } = value;
  const props = { controller, value, document, parent, node, path, composing, isSelected };
  const Component = getComponent(controller);
  return <Component key={node.key} {...props} visible={visible} prevValue={prevValue} />;
}

/**
 * A change of `value`, `document`, `path` or `composing` alone renders nothing, so a block may
 * hold older ones than its parent does. `virtualize` counts by its id, not by its content.
 */
const isSameNode = (previous: NodeComponentProps, next: NodeComponentProps) =>
  previous.node === next.node &&
  previous.controller === next.controller &&
  previous.isSelected === next.isSelected &&
  previous.visible === next.visible &&
  previous.parent.key === next.parent.key &&
  previous.virtualize?.virtualizeId === next.virtualize?.virtualizeId &&
  !next.controller.shouldPrevHotUpdate(previous.node, next.node);

/**
 * Decides whether the element of the last render can be used again. The node is passed twice
 * because the first check has already shown that both are the same.
 */
const isSameElement = (
  { props }: NodeElement,
  controller: EngineController,
  node: Node,
  isSelected: boolean,
  visible: boolean,
) =>
  props.node === node &&
  props.isSelected === isSelected &&
  props.visible === visible &&
  !controller.shouldPrevHotUpdate(node, node);

/** A keystroke renders the blocks above the text; everything else is the same node. */
export const NodeComponent = memo(function NodeView(props: NodeComponentProps): ReactNode {
  const { controller, node, document, visible = true } = props;
  const isFolded = useIsFolded(controller, node);
  const [version, rerender] = useReducer((count: number) => count + 1, 0);
  useHot(controller, node, rerender);
  // A hot update raises `version` while node and document stay the same. That makes the memo ask
  // for the view again, with the last argument true if the controller still has hots.
  const view = useMemo(
    () => controller.getView(node, document, version > 0 && controller.hasHots()),
    [controller, node, document, version],
  );
  return useRenderedNode(props, view, visible && !isFolded);
}, isSameNode);

/**
 * Does without the listeners and the state of `NodeComponent`, which would otherwise cost
 * something in every block.
 */
const PlainNodeComponent = memo(function PlainNodeView(props: NodeComponentProps): ReactNode {
  const { controller, node, document, visible = true } = props;
  return useRenderedNode(props, controller.getView(node, document, false), visible);
}, isSameNode);

/** In most editors nothing can fold a block, nor change it alone while typing is held. */
export function getComponent(controller: EngineController) {
  // Should answer the same for the life of an editor: React mounts a block anew, with all that is
  // in it, when its component changes.
  const isListening = controller.enableHots || controller.hasHook('generateGroup');
  return isListening ? NodeComponent : PlainNodeComponent;
}

/**
 * `node` and `document` come from the view here, not from the props, so attributes and children
 * follow what is shown.
 */
function useRenderedNode(
  { controller, value, path, isSelected, prevValue, virtualize }: NodeComponentProps,
  { node, document }: ViewOfNode,
  visible: boolean,
): ReactNode {
  const style = useNodeStyle(controller, node, visible);
  // React passes over the elements that it gets again. A long text has dozens of blocks in the page.
  const known = useRef<ReadonlyMap<string, NodeElement>>(undefined);
  // Stands behind the hooks, which must run in the same order in every render.
  if (node instanceof Text) return null;
  const isDocument = node.key === document.key;
  const first = node.getChild(0);
  const hasBlocks = Block.isBlock(first);
  // The first child decides for all of them. A block without children is neither a leaf block nor
  // one with blocks.
  const isLeafBlock = Block.isBlock(node) && first !== undefined && !hasBlocks;
  const attributes = {
    [Selector.key]: node.key,
    ...(isDocument && { [Selector.editable]: 'true' }),
    // Each paragraph runs in the direction of its first letter.
    ...(isLeafBlock && { [Selector.leafBlock]: 'true', dir: 'auto' }),
    ...(Object.keys(style).length > 0 && { style }),
  };
  // A function, so that the plug-in that renders the node chooses where its children go. Unless it
  // is called, none are rendered and `known` stays as it was.
  const children = () => {
    // Below a block that isn't selected nothing can be, so the range isn't computed there. For a
    // range from 1 to 2, the children 1 and 2 get `isSelected`.
    const selected =
      isDocument || isSelected ? getSelectedChildren(document, node, value.selection) : null;
    const rendered: ReactNode[] = [];
    const previous = known.current;
    // Only elements of blocks are kept; texts are rendered again each time.
    const blocks = hasBlocks ? new Map<string, NodeElement>() : undefined;
    const render = (index: number, isVisible: boolean) => {
      const child = node.getChild(index);
      if (!child) return;
      const isIn = selected !== null && index >= selected.first && index <= selected.last;
      let element = previous?.get(child.key);
      // A reused element keeps the props it was made with, its `path` among them, even if a block
      // was inserted before it.
      if (!element || !isSameElement(element, controller, child, isIn, isVisible)) {
        const place = [...path, index];
        element = renderNode(
          controller,
          value,
          document,
          node,
          child,
          place,
          isIn,
          isVisible,
          prevValue,
        );
      }
      blocks?.set(child.key, element);
      rendered.push(element);
    };
    // `previous` must be read before this. The new map starts empty, so children that are gone
    // drop out of it.
    known.current = blocks;
    if (virtualize && controller.virtualizeManager) {
      const { beforePlaceholderHeight, afterPlaceholderHeight } = virtualize;
      const { placeholderMarginTop, placeholderMarginBottom } = virtualize;
      const { mountedBlocks } = controller.virtualizeManager.outputManager;
      rendered.push(
        <VirtualizePlaceholder
          key="before"
          height={beforePlaceholderHeight}
          marginTop={placeholderMarginTop}
        />,
      );
      // The index is the place in the whole document, not in the mounted part, so paths and the
      // selected range stay right. Mounted blocks in another state than `show` are in the page,
      // but not visible.
      for (const { index, state } of mountedBlocks) render(index, visible && state === 'show');
      rendered.push(
        <VirtualizePlaceholder
          key="after"
          height={afterPlaceholderHeight}
          marginBottom={placeholderMarginBottom}
        />,
      );
      return rendered;
    }
    for (let index = 0; index < node.children.length; index += 1) render(index, visible);
    // Without something behind it, a last line feed has no line of its own.
    if (isLeafBlock && node.getLastText()?.text.endsWith('\n')) rendered.push(<br key="end" />);
    return rendered;
  };
  return controller.run('renderNode', { attributes, node, children, isSelected });
}
