import {
  createSettingsV2Hook,
  useCoreSDK,
  useSavedChoice,
  useShowError,
} from '#web/hooks/index.ts';

export const sendDelayChoices = [0, 5, 10, 30];

const useSetting = createSettingsV2Hook(['sendDelaySeconds']);

/** Of any account. A send waits until it is saved. */
let lastChange: Promise<unknown> | undefined;

/** How long the service holds the account's mail, so that a send can be undone. */
export function useSendDelay() {
  const { settingsV2 } = useCoreSDK().settingsSDK;
  const showError = useShowError();
  const { settings } = useSetting();
  const choice = useSavedChoice(settings.sendDelaySeconds, async (sendDelaySeconds) => {
    const change = settingsV2.update({ sendDelaySeconds });
    lastChange = change;
    const saved = await change;
    if (saved.isErr()) showError(saved.value, 'misctext.operate.fail');
  });
  return {
    choice,
    /** For a send, which must not take a setting that isn't loaded, or still being saved, for "none". */
    async loadSendDelaySeconds(): Promise<number> {
      await lastChange;
      const loaded = await settingsV2.get(['sendDelaySeconds'], { useCache: true });
      return loaded.isOk() ? loaded.value.sendDelaySeconds : 0;
    },
  };
}
