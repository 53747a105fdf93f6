import { useCallback } from 'react';
import { useResource } from './useResource.ts';

type Model = { value: unknown; onUpdate: (listener: () => void) => () => void };

/** Follows one reactive model at a time, which an event chooses. This client uses `useModel`. */
export function useReactiveModelResource<M extends Model>() {
  const { resource, connect, disconnect } = useResource<{ model: M; value: M['value'] }>();

  const connectReactiveModel = useCallback(
    (create: () => { model: M; cleanup?: () => void }) =>
      connect(({ update }) => {
        const { model, cleanup } = create();
        const read = () => ({ model, value: model.value });
        const unsubscribe = model.onUpdate(() => update(read()));
        return {
          initialValue: read(),
          cleanup() {
            unsubscribe();
            cleanup?.();
          },
        };
      }),
    [connect],
  );

  return { resource, connectReactiveModel, disconnect };
}
