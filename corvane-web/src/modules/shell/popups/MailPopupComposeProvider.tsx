import { type ReactNode, useMemo } from 'react';
import { AppContextProvider, type AppInterface, useApp, useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type ComposeTabProps,
  getLabelOptions,
  openComposeTabFromDraft,
  openForwardAsAttachmentComposeTab,
  openForwardAttachmentsComposeTab,
  openForwardComposeTab,
  openReplyComposeTab,
  openSendAgainComposeTab,
  openSendAllComposeTab,
} from '#web/modules/compose/index.ts';

/** For a popup window's mail: whatever is composed from it opens in another one of its account. */
export function MailPopupComposeProvider({
  accountId,
  openPopupCompose,
  children,
}: {
  accountId: string;
  openPopupCompose: (props: ComposeTabProps, accountId: string) => void;
  children: ReactNode;
}) {
  const { t } = useTranslation();
  const app = useApp();
  const sdk = useCoreSDK();

  const api = useMemo((): AppInterface => {
    const { mailSDK } = sdk;
    const openWindow = (props: ComposeTabProps) => openPopupCompose(props, accountId);
    const deps = { mailSDK, accountId, openWindow };
    const getLabels = () => ({ ...getLabelOptions(sdk, t), useEnglishPrefix: true });
    return {
      ...app,
      mail: {
        ...app.mail,
        // What a popup window shows is in one already.
        openPopupWindow: undefined,
        startCompose: (start) => openWindow({ composer: mailSDK.createComposeNewMailRM(start) }),
        startComposeFromDraft: (draftMailId) => openComposeTabFromDraft(deps, draftMailId),
        replyMail: (reply) => openReplyComposeTab(deps, { ...reply, ...getLabels() }),
        forwardMail: (mailId) => openForwardComposeTab(deps, { mailId, ...getLabels() }),
        forwardMailAsAttachment: (target) => openForwardAsAttachmentComposeTab(deps, target),
        forwardMailAttachments: (files) => openForwardAttachmentsComposeTab(deps, files),
        sendAll: (mailId) => openSendAllComposeTab(deps, mailId),
        sendAgain: (mailId) => openSendAgainComposeTab(deps, mailId),
      },
    };
  }, [app, sdk, accountId, openPopupCompose, t]);

  return <AppContextProvider api={api}>{children}</AppContextProvider>;
}
