import { useComponentToImperativeAPI } from 'corvane-component';
import { useCallback, useId } from 'react';
import {
  isSameKeyboardShortcut,
  type Keybinding,
  useShortcutsController,
} from '#web/service/keyboardShortcuts/index.ts';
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

/** Returns a function that tells whether the user has pressed nothing but the shortcut since. */
function watchRepeats(keybinding: Keybinding): () => boolean {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  const stop = () => listeners.abort();
  window.addEventListener('mousedown', stop, options);
  window.addEventListener(
    'keydown',
    (event) => {
      const isModifier = event.key === 'Control' || event.key === 'Meta';
      if (!(isModifier || isSameKeyboardShortcut(keybinding, event))) stop();
    },
    options,
  );
  return () => !listeners.signal.aborted;
}

/** The page whose mail was sent by the shortcut last, and whether that is only pressed again. */
let last = { pageId: '', isRepeated: () => false };

/**
 * Asks before a mail is sent by its keyboard shortcut, unless the user has turned that off. Whoever presses it
 * again may mean the mail that is on its way, and not the one that has the focus by now. If the page is still the
 * same, its mail couldn't be sent.
 */
export function useShortcutSendConfirm() {
  const { getValue } = useAskPreference();
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedModal, getCancelled);
  const pageId = useId();
  const open = useCallback(
    async (keybinding: Keybinding): Promise<Confirmation> => {
      const isAgain = last.pageId !== pageId && last.isRepeated();
      const isAsking = isAgain || getValue() !== true;
      const confirmation = isAsking ? await show({ keybinding, isAgain }) : { isConfirmed: true };
      if (confirmation.isConfirmed) last = { pageId, isRepeated: watchRepeats(keybinding) };
      return confirmation;
    },
    [getValue, show, pageId],
  );
  return { open, modalPlaceholder: ctxHolder };
}
