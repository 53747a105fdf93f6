import type { RefObject } from 'react';
import { findFocused } from '#web/focus/index.ts';
import { getPageInUse, pages } from '#web/focus/textFocus.ts';
import { useUserAgent } from '#web/hooks/index.ts';
import { type DescribedMail, useShortcutSendConfirm } from '#web/hooks/shortcutSend/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  getSendKeybinding,
  useCommand,
  useShortcutsController,
} from '#web/service/keyboardShortcuts/index.ts';

/**
 * Sends the mail whose tab or window has the focus, or is in use while nothing has it.
 * Returns what a press on Send does, and the confirmation dialog, to be rendered by the page.
 */
export function useSendShortcut({
  rootRef,
  isEnabled,
  isLoading,
  describe,
  send,
}: {
  rootRef: RefObject<HTMLElement | null>;
  isEnabled: boolean;
  /** The user learns that nothing is sent. */
  isLoading: boolean;
  describe: () => DescribedMail;
  send: () => void;
}) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { primaryModifierKey } = useShortcutsController();
  const { open, wasBehind, modalPlaceholder } = useShortcutSendConfirm();
  async function askAndSend() {
    const { isConfirmed } = await open(getSendKeybinding(primaryModifierKey), describe());
    if (isConfirmed) send();
  }
  useCommand(
    'SendMail',
    () => {
      const focused = findFocused();
      const place = focused === document.body ? getPageInUse() : focused?.closest(pages);
      if (!place?.contains(rootRef.current)) return;
      if (isLoading) {
        void message.info({ key: 'compose.send.loading', content: t('compose.send.loading') });
      } else {
        void askAndSend();
      }
    },
    isEnabled || isLoading,
  );
  return {
    shortcutDialog: modalPlaceholder,
    send: () => (wasBehind() ? askAndSend() : send()),
  };
}
