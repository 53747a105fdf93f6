import type { ReactNode } from 'react';
import type { EngineController } from '../../engine/index.ts';
import type { Document } from '../../model/index.ts';

/** What plug-ins may wrap: the document, or the document with its selection. */
export interface RenderContentProps {
  document: Document;
  children: ReactNode;
}

export const renderContent = (
  props: Partial<RenderContentProps>,
  _controller: EngineController,
): ReactNode => props.children;
