import { useEffect, useEffectEvent } from 'react';
import { useIsTabShown } from '../host/index.ts';

interface ReloadableModel {
  value: { isLoading: boolean };
  reload(options: { isSilence: boolean }): unknown;
}

/**
 * Fetches a model's data again when the user comes back to the tab. Meant for data that other users
 * change without the service announcing it.
 */
export function useReloadWhenShown<Model extends ReloadableModel>(
  model: Model | undefined,
  canReload: (model: Model) => boolean = () => true,
): void {
  const isShown = useIsTabShown();
  const reload = useEffectEvent(() => {
    if (model && !model.value.isLoading && canReload(model)) model.reload({ isSilence: true });
  });
  useEffect(() => {
    if (isShown && model) reload();
  }, [isShown, model]);
}
