import { useRaceRequest } from 'corvane-component';
import type { MfaSettings } from 'corvane-core-sdk';
import type { BasicError, EitherResult } from 'corvane-err-utils';
import { useCallback, useEffect, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

type State = { isLoading: boolean; settings?: MfaSettings; loadError?: BasicError };

export function useMfaSettings({ disableMfaSwitchAPI = false } = {}) {
  const { settingsSDK } = useCoreSDK();
  const [state, setState] = useState<State>({ isLoading: true });
  const load = useRaceRequest<void, EitherResult<MfaSettings>>({
    request: settingsSDK.getMfaSettings,
    callback: useCallback(
      (result) =>
        setState(
          result.isOk()
            ? { isLoading: false, settings: result.value }
            : { isLoading: false, loadError: result.value },
        ),
      [],
    ),
  });
  const reload = useCallback(async () => {
    if (disableMfaSwitchAPI) return;
    setState({ isLoading: true });
    await load();
  }, [disableMfaSwitchAPI, load]);
  useEffect(() => void reload(), [reload]);

  async function updateSettings({ mfaEnabled }: { mfaEnabled: boolean }) {
    const result = await settingsSDK.updateMfaSettings({ mfaEnabled });
    if (result.isOk())
      setState((last) => ({
        ...last,
        settings: last.settings && { ...last.settings, mfaEnabled },
      }));
    return result;
  }

  const shown: State = disableMfaSwitchAPI ? { isLoading: false } : state;
  return { ...shown, updateSettings, reload };
}
