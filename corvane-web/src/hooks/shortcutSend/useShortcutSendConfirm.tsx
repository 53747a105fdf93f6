import { useComponentToImperativeAPI } from 'corvane-component';
import { useCallback, useId } from 'react';
import { type Keybinding, useShortcutsController } from '#web/service/keyboardShortcuts/index.ts';
import { watchUser } from '#web/utils/userInput.ts';
import { useApp } from '../host/appInterface.ts';
import { LocalStateKey } from '../localState/localStateApi.ts';
import { useLocalState } from '../localState/useLocalState.tsx';
import { type DescribedMail, ShortcutSendConfirmModal } from './ShortcutSendConfirmModal.tsx';

type Confirmation = { isConfirmed: boolean };

interface Question {
  keybinding: Keybinding;
  mail: DescribedMail;
  isAgain: boolean;
}

const getCancelled = (): Confirmation => ({ isConfirmed: false });

const useAskPreference = () => useLocalState(LocalStateKey.ComposeShortcutSinglePressSend);

function AwaitedModal({
  keybinding,
  onFinish,
  ...question
}: Question & { onFinish: (confirmation: Confirmation) => void }) {
  const { openSetting } = useApp().settings;
  const { convertKeyboardShortcutToReadable } = useShortcutsController();
  const { value, setValue } = useAskPreference();
  const cancel = () => onFinish(getCancelled());
  function showSetting() {
    openSetting?.({ menuId: 'shortcut' });
    cancel();
  }
  return (
    <ShortcutSendConfirmModal
      {...question}
      readableShortcut={convertKeyboardShortcutToReadable(keybinding)}
      sendMailKeybinding={keybinding}
      checked={value === true}
      onCheckedChange={setValue}
      onOk={() => onFinish({ isConfirmed: true })}
      onCancel={cancel}
      onSetting={openSetting && showSetting}
    />
  );
}

/** The page whose mail was sent by the shortcut last, and whether the next press has followed at once. */
let last = { pageId: '', isNextPress: () => false };

/**
 * Asks before a mail is sent by its keyboard shortcut, unless the user has turned that off. Whoever presses it
 * again means the mail that is on its way, and not the one that has the focus by now. If the page is still the
 * same, its mail couldn't be sent.
 */
export function useShortcutSendConfirm() {
  const { getValue } = useAskPreference();
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedModal, getCancelled);
  const pageId = useId();
  const open = useCallback(
    async (keybinding: Keybinding, mail: DescribedMail): Promise<Confirmation> => {
      const isAgain = last.pageId !== pageId && last.isNextPress();
      const isAsking = isAgain || getValue() !== true;
      const confirmation = isAsking
        ? await show({ keybinding, mail, isAgain })
        : { isConfirmed: true };
      if (confirmation.isConfirmed) last = { pageId, isNextPress: watchUser({ presses: 1 }) };
      return confirmation;
    },
    [getValue, show, pageId],
  );
  return { open, modalPlaceholder: ctxHolder };
}
