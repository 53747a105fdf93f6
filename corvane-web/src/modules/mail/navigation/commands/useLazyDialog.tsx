import { useComponentToImperativeAPI } from 'corvane-component';
import { type ComponentType, Suspense, useCallback } from 'react';

/** Opens a lazy dialog as a promise. The focus returns to where it was when the dialog finishes. */
export function useLazyDialog<Props extends object, Data = void>(
  Dialog: ComponentType<Props & { onFinish: (data: Data) => void }>,
) {
  const { show: open, ctxHolder } = useComponentToImperativeAPI<Props, Data>(Dialog);
  const show = useCallback(
    async (props: Props) => {
      // A menu that opens the dialog hands the focus back to its row first.
      await Promise.resolve();
      const opener = document.activeElement;
      const data = await open(props);
      requestAnimationFrame(() => {
        const isLost = document.activeElement === document.body;
        if (isLost && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
      });
      return data;
    },
    [open],
  );
  return { show, ctxHolder: <Suspense>{ctxHolder}</Suspense> };
}
