import { createSettingsV2Hook, useCoreSDK, useShowError } from '#web/hooks/index.ts';

export const sendDelayChoices = [0, 5, 10, 30];

const useSetting = createSettingsV2Hook(['sendDelaySeconds']);

/** How long the service holds the account's mail, so that a send can be undone. */
export function useSendDelay() {
  const { settingsV2 } = useCoreSDK().settingsSDK;
  const showError = useShowError();
  const { result, settings, refetch } = useSetting();
  return {
    /** For a send, which must not take a setting that isn't loaded for "none". */
    async loadSendDelaySeconds(): Promise<number> {
      const loaded = result?.isOk() ? result : await refetch();
      return loaded.isOk() ? loaded.value.sendDelaySeconds : 0;
    },
    ...settings,
    async setSendDelaySeconds(sendDelaySeconds: number) {
      const saved = await settingsV2.update({ sendDelaySeconds });
      if (saved.isErr()) showError(saved.value, 'misctext.operate.fail');
    },
  };
}
