/*
 * Turns the confidential settings dialog into a call that can be awaited. Each call shows an
 * `AwaitedModal` and returns a promise, which settles with the new setting on OK, or as cancelled
 * once the dialog has finished. The caller has to render `contextHolder`, which comes from the
 * same hook as `show`.
 */
import { useComponentToImperativeAPI } from 'corvane-component';
import type { ConfidentialMailConfig } from 'corvane-core-sdk';
import { useState } from 'react';
import { useFeatureSet } from '#web/hooks/index.ts';
import { ConfidentialSettingModal } from './ConfidentialSettingModal.tsx';

type Outcome = { isCancelled: true } | { isCancelled: false; value: ConfidentialMailConfig };

type Opened = {
  defaultValue: ConfidentialMailConfig | undefined;
  onOk: (value: ConfidentialMailConfig) => void;
};

function AwaitedModal({ defaultValue, onOk, onFinish }: Opened & { onFinish: () => void }) {
  const { enableSendConfidentialMailWithPassword } = useFeatureSet();
  // Closing only clears this flag. `onFinish` waits for `afterClose`, so the modal stays in place
  // while it closes.
  const [isOpen, setIsOpen] = useState(true);
  return (
    <ConfidentialSettingModal
      open={isOpen}
      defaultValue={defaultValue}
      disablePasswordSetting={!enableSendConfidentialMailWithPassword}
      onOk={(value) => {
        onOk(value);
        setIsOpen(false);
      }}
      onCancel={() => setIsOpen(false)}
      afterClose={onFinish}
    />
  );
}

export function useConfidentialSetting() {
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedModal);
  return {
    updateConfidentialSetting(defaultValue: ConfidentialMailConfig | undefined) {
      const { promise, resolve } = Promise.withResolvers<Outcome>();
      // The new setting shows while the dialog is still closing.
      const onOk = (value: ConfidentialMailConfig) => resolve({ isCancelled: false, value });
      // This runs after OK too, but a promise keeps its first result, so it only counts if the
      // user cancelled.
      void show({ defaultValue, onOk }).then(() => resolve({ isCancelled: true }));
      return promise;
    },
    contextHolder: ctxHolder,
  };
}
