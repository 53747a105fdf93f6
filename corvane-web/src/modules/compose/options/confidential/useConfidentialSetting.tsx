import type { ConfidentialMailConfig } from 'corvane-core-sdk';
import { useRef, useState } from 'react';
import { useFeatureSet } from '#web/hooks/index.ts';
import { ConfidentialSettingModal } from './ConfidentialSettingModal.tsx';

type Outcome = { isCancelled: true } | { isCancelled: false; value: ConfidentialMailConfig };

export function useConfidentialSetting() {
  const { enableSendConfidentialMailWithPassword } = useFeatureSet();
  const openings = useRef(0);
  const [dialog, setDialog] = useState<{
    key: number;
    defaultValue: ConfidentialMailConfig | undefined;
    isOpen: boolean;
    resolve: (outcome: Outcome) => void;
  }>();

  function close(outcome: Outcome) {
    dialog?.resolve(outcome);
    setDialog(dialog && { ...dialog, isOpen: false });
  }

  return {
    updateConfidentialSetting: (defaultValue: ConfidentialMailConfig | undefined) =>
      new Promise<Outcome>((resolve) =>
        setDialog({ key: ++openings.current, defaultValue, isOpen: true, resolve }),
      ),
    contextHolder: dialog && (
      <ConfidentialSettingModal
        key={dialog.key}
        open={dialog.isOpen}
        defaultValue={dialog.defaultValue}
        disablePasswordSetting={!enableSendConfidentialMailWithPassword}
        onOk={(value) => close({ isCancelled: false, value })}
        onCancel={() => close({ isCancelled: true })}
        afterClose={() => setDialog(undefined)}
      />
    ),
  };
}
