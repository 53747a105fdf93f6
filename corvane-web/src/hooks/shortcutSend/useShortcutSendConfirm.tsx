import { useCallback, useState } from 'react';
import { type Keybinding, useShortcutsController } from '#web/service/keyboardShortcuts/index.ts';
import { useApp } from '../host/appInterface.ts';
import { LocalStateKey } from '../localState/localStateApi.ts';
import { useLocalState } from '../localState/useLocalState.tsx';
import { ShortcutSendConfirmModal } from './ShortcutSendConfirmModal.tsx';

type Confirmation = { isConfirmed: boolean };

/** Asks before a mail is sent by its keyboard shortcut, unless the user has turned that off. */
export function useShortcutSendConfirm() {
  const { openSetting } = useApp().settings;
  const { convertKeyboardShortcutToReadable } = useShortcutsController();
  const { value, getValue, setValue } = useLocalState(LocalStateKey.ComposeShortcutSinglePressSend);
  const [pending, setPending] = useState<{
    keybinding: Keybinding;
    resolve: (confirmation: Confirmation) => void;
  }>();

  const open = useCallback(
    async (keybinding: Keybinding): Promise<Confirmation> => {
      if (getValue() === true) return { isConfirmed: true };
      return new Promise((resolve) => setPending({ keybinding, resolve }));
    },
    [getValue],
  );

  function close(isConfirmed: boolean) {
    setPending(undefined);
    pending?.resolve({ isConfirmed });
  }

  const modalPlaceholder = pending && (
    <ShortcutSendConfirmModal
      readableShortcut={convertKeyboardShortcutToReadable(pending.keybinding)}
      sendMailKeybinding={pending.keybinding}
      checked={value === true}
      onCheckedChange={setValue}
      onOk={() => close(true)}
      onCancel={() => close(false)}
      onSetting={
        openSetting &&
        (() => {
          openSetting({ menuId: 'shortcut' });
          close(false);
        })
      }
    />
  );
  return { open, modalPlaceholder };
}
