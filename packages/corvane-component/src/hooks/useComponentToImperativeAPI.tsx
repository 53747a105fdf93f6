import { type ComponentType, useCallback, useState } from 'react';

/** Opens a component that reports through `onFinish` as a function that returns a promise. */
export function useComponentToImperativeAPI<Props extends object, Data = void>(
  Component: ComponentType<Props & { onFinish: (data: Data) => void }>,
) {
  const [shown, setShown] = useState<Props & { onFinish: (data: Data) => void }>();

  const show = useCallback(
    (props: Props) =>
      new Promise<Data>((resolve) => {
        const onFinish = (data: Data) => {
          setShown(undefined);
          resolve(data);
        };
        setShown({ ...props, onFinish });
      }),
    [],
  );

  return { show, ctxHolder: shown ? <Component {...shown} /> : null };
}
