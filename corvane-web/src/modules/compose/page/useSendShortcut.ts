import type { RefObject } from 'react';
import { useShortcutSendConfirm } from '#web/hooks/shortcutSend/index.ts';
import { useCommand } from '#web/service/keyboardShortcuts/index.ts';

/**
 * Sends the mail whose page has the focus. While nothing has it, that is the one in the active tab.
 * Returns the confirmation dialog, to be rendered by the page.
 */
export function useSendShortcut({
  rootRef,
  isActiveTab,
  isEnabled,
  send,
}: {
  rootRef: RefObject<HTMLElement | null>;
  isActiveTab: boolean;
  isEnabled: boolean;
  send: () => void;
}) {
  const { open, modalPlaceholder } = useShortcutSendConfirm();
  useCommand(
    'SendMail',
    async ({ event }) => {
      const { target, code, ctrlKey, altKey, shiftKey, metaKey } = event;
      const isInside = target instanceof Node && rootRef.current?.contains(target);
      if (!isInside && !(isActiveTab && target === document.body)) return;
      if ((await open({ code, ctrlKey, altKey, shiftKey, metaKey })).isConfirmed) send();
    },
    isEnabled,
  );
  return modalPlaceholder;
}
