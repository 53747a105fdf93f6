import { useCallback } from 'react';
import type { MailInterface, QuickReplyRequest } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type ComposeTabProps,
  getLabelOptions,
  openReplyComposeTab,
} from '#web/modules/compose/index.ts';
import { startWithAssistant } from '#web/service/assistant/index.ts';
import type { RunWithAccountSdk } from '../appInterface/useRunWithAccountSdk.ts';
import type { PopupWindowApi } from './createPopupWindowController.ts';
import { openComposeInPopupWindow } from './openComposeInPopupWindow.tsx';
import { openDetailInPopupWindow } from './openDetailInPopupWindow.tsx';

/** Returns a factory of the operations that open popup windows for an account. */
export function usePopupOperations(api: PopupWindowApi, runWithAccountSdk: RunWithAccountSdk) {
  const { t } = useTranslation();
  return useCallback(
    (accountId: string) => {
      const openWindow = (props: ComposeTabProps) =>
        openComposeInPopupWindow(api, { ...props, accountId });

      async function openPopupReplyWindow({
        mailId,
        replyAll,
        initialBody,
        defaultOpenAiPanel,
      }: QuickReplyRequest) {
        let isSuccess = false;
        await runWithAccountSdk(accountId, (sdk) => {
          const reply = { mailId, replyAll, initialBody, ...getLabelOptions(sdk, t) };
          const openReply = (props: ComposeTabProps) => {
            if (defaultOpenAiPanel) startWithAssistant(props.composer, defaultOpenAiPanel);
            openWindow(props);
          };
          openReplyComposeTab({ mailSDK: sdk.mailSDK, accountId, openWindow: openReply }, reply);
          isSuccess = true;
        });
        return { isSuccess };
      }

      return {
        quickReply: openPopupReplyWindow,
        composeInPopupWindow: (composer, options) => openWindow({ ...options, composer }),
        openPopupWindow: (item) => openDetailInPopupWindow(api, { ...item, accountId }, openWindow),
      } satisfies Partial<MailInterface>;
    },
    [api, runWithAccountSdk, t],
  );
}
