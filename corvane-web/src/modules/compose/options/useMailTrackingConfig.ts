import { useEffect, useState } from 'react';
import type { Composer } from '../tabs/composeWindows.ts';

/** Starts from the draft's setting, which never overrides a choice that the user has made. */
export function useMailTrackingConfig(composer: Composer) {
  const [value, setValue] = useState(() => readDraftValue(composer));
  useEffect(
    () => composer.onInitSuccess(() => setValue((chosen) => chosen ?? readDraftValue(composer))),
    [composer],
  );
  return {
    enableMailTracking: value ?? false,
    setEnableMailTracking: (isEnabled: boolean) => setValue(isEnabled),
  };
}

function readDraftValue(composer: Composer): boolean | undefined {
  const config = composer.getMailTrackingConfig();
  return config && config.mailTrackingEnableValue === '1';
}
