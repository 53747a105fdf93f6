import { useComponentToImperativeAPI } from 'corvane-component';
import { useCallback } from 'react';
import { type Keybinding, useShortcutsController } from '#web/service/keyboardShortcuts/index.ts';
import { watchNextPress } from '#web/utils/index.ts';
import { useApp } from '../host/appInterface.ts';
import { LocalStateKey } from '../localState/localStateApi.ts';
import { useLocalState } from '../localState/useLocalState.tsx';
import { ShortcutSendConfirmModal } from './ShortcutSendConfirmModal.tsx';

type Confirmation = { isConfirmed: boolean };

const getCancelled = (): Confirmation => ({ isConfirmed: false });

const useAskPreference = () => useLocalState(LocalStateKey.ComposeShortcutSinglePressSend);

function AwaitedModal({
  keybinding,
  isAgain,
  onFinish,
}: {
  keybinding: Keybinding;
  isAgain: boolean;
  onFinish: (confirmation: Confirmation) => void;
}) {
  const { openSetting } = useApp().settings;
  const { convertKeyboardShortcutToReadable } = useShortcutsController();
  const { value, setValue } = useAskPreference();
  const cancel = () => onFinish(getCancelled());
  return (
    <ShortcutSendConfirmModal
      readableShortcut={convertKeyboardShortcutToReadable(keybinding)}
      sendMailKeybinding={keybinding}
      isAgain={isAgain}
      checked={value === true}
      onCheckedChange={setValue}
      onOk={() => onFinish({ isConfirmed: true })}
      onCancel={cancel}
      onSetting={
        openSetting &&
        (() => {
          openSetting({ menuId: 'shortcut' });
          cancel();
        })
      }
    />
  );
}

/** Whether the last press before this one has sent a mail. */
let isPressedAgain = () => false;

/**
 * Asks before a mail is sent by its keyboard shortcut, unless the user has turned that off. Whoever presses it
 * twice may mean the mail that is on its way, and not the one that has the focus by now.
 */
export function useShortcutSendConfirm() {
  const { getValue } = useAskPreference();
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedModal, getCancelled);
  const open = useCallback(
    async (keybinding: Keybinding): Promise<Confirmation> => {
      const isAgain = isPressedAgain();
      const isAsking = isAgain || getValue() !== true;
      const confirmation = isAsking ? await show({ keybinding, isAgain }) : { isConfirmed: true };
      if (confirmation.isConfirmed) isPressedAgain = watchNextPress();
      return confirmation;
    },
    [getValue, show],
  );
  return { open, modalPlaceholder: ctxHolder };
}
