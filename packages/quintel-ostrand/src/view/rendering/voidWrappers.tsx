import type { CSSProperties, ReactNode } from 'react';
import type { EngineController } from '../../engine/index.ts';
import type { Node } from '../../model/index.ts';
import { Selector } from '../dom/Selector.ts';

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
export function VoidBlockWrapper({ attributes, visible = true, children }: VoidBlockWrapperProps) {
  return (
    <div
      {...{ [Selector.void]: 'true' }}
      style={visible ? undefined : { display: 'none' }}
      {...attributes}
      {...{ [Selector.edgeSelectable]: 'true' }}
    >
      {children}
    </div>
  );
}
