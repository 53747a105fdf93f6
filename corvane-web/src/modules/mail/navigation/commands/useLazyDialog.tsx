import { useComponentToImperativeAPI } from 'corvane-component';
import { type ComponentType, Suspense } from 'react';

/** Opens a lazily loaded dialog as a function that returns a promise. */
export function useLazyDialog<Props extends object, Data = void>(
  Dialog: ComponentType<Props & { onFinish: (data: Data) => void }>,
) {
  const { show, ctxHolder } = useComponentToImperativeAPI<Props, Data>(Dialog);
  return { show, ctxHolder: <Suspense>{ctxHolder}</Suspense> };
}
