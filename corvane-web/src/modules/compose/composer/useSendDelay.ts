import { createSettingsV2Hook, useCoreSDK, useShowError } from '#web/hooks/index.ts';

export const sendDelayChoices = [0, 5, 10, 30];

const useSetting = createSettingsV2Hook(['sendDelaySeconds']);

/** How long the service holds the account's mail, so that a send can be undone. */
export function useSendDelay() {
  const { settingsV2 } = useCoreSDK().settingsSDK;
  const showError = useShowError();
  const { result } = useSetting();
  return {
    sendDelaySeconds: (result?.isOk() && result.value.sendDelaySeconds) || 0,
    async setSendDelaySeconds(sendDelaySeconds: number) {
      const saved = await settingsV2.update({ sendDelaySeconds });
      if (saved.isErr()) showError(saved.value, 'misctext.operate.fail');
    },
  };
}
