import { useEffect, useEffectEvent } from 'react';
import { hasStartedTypeAhead, isTextField, type Written } from '#web/utils/index.ts';
import { useCurrentTab } from '../host/index.ts';

/**
 * Keeps what is typed for a tab that the user turns to while it loads. One that was opened by a command
 * does that from its click on, but others come back by themselves at the start.
 */
export function useTypeAheadWhenShown(
  model: Written & { value: { isDefaultContentReady: boolean } },
  start: () => void,
): void {
  const { isFocused } = useCurrentTab();
  const show = useEffectEvent(() => {
    const isLoading = !model.value.isDefaultContentReady && !hasStartedTypeAhead(model);
    if (isLoading && !isTextField(document.activeElement)) start();
  });
  useEffect(() => {
    if (isFocused) show();
  }, [isFocused]);
}
