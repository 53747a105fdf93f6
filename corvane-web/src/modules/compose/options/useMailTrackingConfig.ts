import { useEffect, useState } from 'react';
import type { Composer } from '../tabs/composeWindows.ts';
import { createComposerState } from './createComposerState.ts';

const useUserChoice = createComposerState<boolean>();

/** Starts from the draft's setting, which never overrides a choice that the user has made. */
export function useMailTrackingConfig(composer: Composer) {
  const [choice, setEnableMailTracking] = useUserChoice(composer);
  const [value, setValue] = useState(() => readDraftValue(composer));
  useEffect(
    () => composer.onInitSuccess(() => setValue((seeded) => seeded ?? readDraftValue(composer))),
    [composer],
  );
  return { enableMailTracking: choice ?? value ?? false, setEnableMailTracking };
}

function readDraftValue(composer: Composer): boolean | undefined {
  const config = composer.getMailTrackingConfig();
  return config && config.mailTrackingEnableValue === '1';
}
