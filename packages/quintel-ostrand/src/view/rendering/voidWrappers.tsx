import { type CSSProperties, cloneElement, type ReactElement, type ReactNode } from 'react';
import type { EngineController } from '../../engine/index.ts';
import type { Node } from '../../model/index.ts';
import { useControllerStatic } from '../controllerContext.ts';
import { Selector } from '../dom/Selector.ts';
import { useIsFolded, useIsGroupCollapsed } from '../hooks/useIsFolded.ts';
import { useNodeStyle } from '../hooks/useNodeStyle.ts';

type Attributes = Readonly<Record<string, unknown>>;

const voidStyle: CSSProperties = { display: 'inline-block', whiteSpace: 'normal' };
const inlineStyle: CSSProperties = { display: 'inline-block', maxWidth: '100%' };

/** Around what a plug-in shows for a mention or another inline that takes no text. */
export function VoidInlineWrapper({
  attributes,
  children,
}: {
  attributes: Attributes;
  children: ReactNode;
}) {
  return (
    <span {...{ [Selector.void]: 'true' }} style={voidStyle} {...attributes}>
      <span style={inlineStyle}>{children}</span>
    </span>
  );
}

interface VoidBlockWrapperProps {
  attributes: Attributes;
  node: Node;
  controller: EngineController;
  visible?: boolean;
  children: ReactNode;
}

/** Around a picture, a rule or another block that takes no text. */
export function VoidBlockWrapper({
  attributes,
  node,
  controller,
  visible = true,
  children,
}: VoidBlockWrapperProps) {
  const isFolded = useIsFolded(controller, node);
  const style = useNodeStyle(controller, node, visible && !isFolded);
  return (
    <div
      {...{ [Selector.void]: 'true' }}
      style={style}
      {...attributes}
      {...{ [Selector.edgeSelectable]: 'true' }}
    >
      {children}
    </div>
  );
}

/** Tells its child whether the group that begins with the node is collapsed. */
export function GroupWrapper({
  node,
  children,
}: {
  node: Node;
  children: ReactElement<{ isCollapsed?: boolean }>;
}) {
  return cloneElement(children, { isCollapsed: useIsGroupCollapsed(useControllerStatic(), node) });
}
