import { type CSSProperties, createContext, useContext } from 'react';
import type { EngineController } from '../../engine/index.ts';
import { Block, type Node } from '../../model/index.ts';

/** What the host says about the look of all blocks. The `getNodeStyle` hooks get it as it is. */
export const DocumentStyleContext = createContext<unknown>(undefined);

/** The style that the plug-ins want for a block. */
export function useNodeStyle(
  controller: EngineController,
  node: Node,
  visible = true,
): CSSProperties {
  const docStyle = useContext(DocumentStyleContext);
  if (!Block.isBlock(node)) return {};
  const style = controller.run('getNodeStyle', { node, docStyle }) ?? {};
  return visible ? style : { ...style, display: 'none' };
}
