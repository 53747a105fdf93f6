import { useEffect, useState } from 'react';

type Model = { value: unknown; onUpdate(listener: () => void): () => void };

/**
 * Follows the model that `getModel` returns; memoise it. Until the effect has run for a new
 * `getModel`, and without one, there is neither model nor value.
 */
export function useModel<M extends Model>(
  getModel: (() => M | undefined) | undefined,
): { model: M; value: M['value'] } | { model?: undefined; value?: undefined } {
  const [state, setState] = useState<{ getModel: unknown; model: M; value: M['value'] }>();
  useEffect(() => {
    const model = getModel?.();
    if (!model) return;
    const read = () => setState({ getModel, model, value: model.value });
    read();
    return model.onUpdate(read);
  }, [getModel]);
  return state && state.getModel === getModel ? state : {};
}
