import { useComponentToImperativeAPI } from 'corvane-component';
import { useCallback } from 'react';
import { type Keybinding, useShortcutsController } from '#web/service/keyboardShortcuts/index.ts';
import { useApp } from '../host/appInterface.ts';
import { LocalStateKey } from '../localState/localStateApi.ts';
import { useLocalState } from '../localState/useLocalState.tsx';
import { ShortcutSendConfirmModal } from './ShortcutSendConfirmModal.tsx';

type Confirmation = { isConfirmed: boolean };

const getCancelled = (): Confirmation => ({ isConfirmed: false });

const useAskPreference = () => useLocalState(LocalStateKey.ComposeShortcutSinglePressSend);

function AwaitedModal({
  keybinding,
  onFinish,
}: {
  keybinding: Keybinding;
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

/** Asks before a mail is sent by its keyboard shortcut, unless the user has turned that off. */
export function useShortcutSendConfirm() {
  const { getValue } = useAskPreference();
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedModal, getCancelled);
  const open = useCallback(
    async (keybinding: Keybinding): Promise<Confirmation> =>
      getValue() === true ? { isConfirmed: true } : show({ keybinding }),
    [getValue, show],
  );
  return { open, modalPlaceholder: ctxHolder };
}
