import { memo, type ReactNode, useLayoutEffect, useRef } from 'react';
import { renderNode } from '../rendering/NodeComponent.tsx';
import { arePropsEqual, type EditableContentProps } from '../rendering/shouldRender.ts';

/** The document. Between two renders, blocks whose typing is held render by themselves. */
export const EditableContent = memo(function EditableContent({
  controller,
  document,
  selection,
  isFocused,
}: EditableContentProps): ReactNode {
  const { value } = controller;
  const previous = useRef(value);
  useLayoutEffect(() => {
    previous.current = value;
  });
  const children = renderNode(
    controller,
    value,
    document,
    document,
    document,
    [],
    false,
    true,
    previous.current,
  );
  return controller.run('renderEditable', { document, selection, isFocused, children });
}, arePropsEqual);
