/*
 * Renders the document from its root component downwards and lets the renderEditable hook wrap the
 * result. CurrentContent follows the controller's changes and passes on its present state as
 * props; arePropsEqual then decides whether the memoized content renders again. The nodes also get
 * the value of the previous render to compare with.
 */
import { memo, type ReactNode, useLayoutEffect, useRef } from 'react';
import { useControllerContext, useEveryChange } from '../controllerContext.ts';
import type { ScrollTarget } from '../dom/scrolling.ts';
import { useVirtualize } from '../hooks/useVirtualize.ts';
import { getComponent } from '../rendering/NodeComponent.tsx';
import { arePropsEqual, type EditableContentProps } from '../rendering/shouldRender.ts';

interface PlaceProps {
  zoom: number;
  contentRef: { readonly current: HTMLElement | null };
  getScrollableContainer: () => ScrollTarget;
}

/** The document. Between two renders, blocks whose typing is held render by themselves. */
export const EditableContent = memo(function EditableContent({
  controller,
  document,
  selection,
  isFocused,
  zoom,
  contentRef,
  getScrollableContainer,
}: EditableContentProps & PlaceProps): ReactNode {
  const { value } = controller;
  // Written only in the layout effect, after the commit: while rendering, it still holds the value
  // of the render before. On the first render both are the same.
  const previous = useRef(value);
  useLayoutEffect(() => {
    previous.current = value;
  });
  // The hook may return nothing, in which case the nodes get null for `virtualize`.
  const [virtualize] = useVirtualize(controller, contentRef, getScrollableContainer, zoom) ?? [];
  const Root = getComponent(controller);
  const children = (
    <Root
      controller={controller}
      value={value}
      document={document}
      parent={document}
      node={document}
      path={[]}
      composing={value.composing}
      isSelected={false}
      prevValue={previous.current}
      virtualize={virtualize ?? null}
    />
  );
  return controller.run('renderEditable', { document, selection, isFocused, children });
}, arePropsEqual);

/** The document as it is now. */
export function CurrentContent(props: PlaceProps) {
  const { controller } = useControllerContext();
  useEveryChange();
  const { isFocused, selection } = controller.value;
  const current = { controller, document: controller.view, selection, isFocused };
  return <EditableContent {...props} {...current} />;
}
