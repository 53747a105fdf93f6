import { SystemFlagIds, SystemFolderIds } from 'corvane-core-sdk/constants';
import { MailItemType } from 'corvane-interface';
import { Fragment } from 'react';
import type { PrintedText } from '#common/bridge/printMail.ts';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useGetNavigationData } from '../shared/useGetNavigationData.ts';
import { isOpenedEmlFile, mayInclude } from './actionTarget.ts';
import {
  useForwardAction,
  useForwardAsAttachmentAction,
  useReplyAction,
  useReplyAllAction,
  useReplyAllWithAttachmentsAction,
  useSendAgainAction,
  useSendAllAction,
} from './composeCommands.ts';
import { useMailDownload, useMailPrintAction, useMailViewSourceAction } from './exportCommands.ts';
import {
  useBatchAddTagAction,
  useBatchClearMatterAction,
  useBatchRemoveTagAction,
  useChangeTagsAction,
  useMarkAction,
  useMarkReadAction,
  useMarkUnreadAction,
} from './markCommands.tsx';
import type { TargetCommandInput } from './menuAction.ts';
import { useCopyMailAction, useDeleteCommands, useMoveMailAction } from './moveCommands.ts';
import {
  useCreateEventFromMailAction,
  useManageMailRulesAction,
  useOpenInNewTabAction,
  useOpenInPopupWindowAction,
} from './openCommands.ts';
import { useReportMailAction } from './reportCommands.tsx';
import { useTrustMailAction } from './trustCommands.ts';
import { useCreateRuleFromMailAction } from './useCreateRuleFromMailAction.ts';

export interface MailMenuActionsInput extends TargetCommandInput {
  /** The mail that reply, print and the like act on. Defaults to a target's only mail. */
  mailId?: string;
  /** Defaults to a target's only conversation. */
  sessionId?: string;
  mailSubject?: string;
  charset?: string;
  /** What the user has opened with a password, for printing. */
  openedText?: PrintedText;
  eventInfo?: object;
  reloadSpamMailList?: () => void;
}

const flagIds: readonly string[] = [SystemFlagIds.followUp, SystemFlagIds.complete];

const onlyIf = <Command extends { action?: unknown }>(applies: boolean, command: Command) =>
  applies ? command : { ...command, action: undefined };

/**
 * Every command for a mail, a conversation or a selection. Render `contextHolder` once, outside
 * the menu; it includes the holders of all commands.
 */
export function useMailMenuActions(input: MailMenuActionsInput) {
  const { target, trait, mailSubject, charset, eventInfo, reloadSpamMailList } = input;
  const { type, ids, queryParams } = target;
  const onlyId = ids.length === 1 && !queryParams ? ids[0] : undefined;
  const isMail = type === MailItemType.mail;
  const { mailId = isMail ? onlyId : undefined, sessionId = isMail ? undefined : onlyId } = input;
  const mail = { mailId, trait };

  const { enableReplyInPopupWindow } = useFeatureSet();
  const { foldersIdMap } = useGetNavigationData().getNavigationData();
  const { folderId = '' } = trait;
  const isInSpam = [folderId, foldersIdMap[folderId]?.topParentId].includes(SystemFolderIds.spam);
  const isEml = isOpenedEmlFile(trait);
  const mayBeFlagged = mayInclude(
    target,
    ({ tagList }) => tagList?.some((tagId) => flagIds.includes(tagId)) ?? true,
  );
  const useQuickReply = enableReplyInPopupWindow === 'all';
  const trust = useTrustMailAction({
    target,
    trait,
    enableMoveExistingMailsWhenTrustMail: true,
    reloadSpamMailList,
  });

  const { moveToDeleted, permanentlyDelete, deleteTarget } = useDeleteCommands(input);

  const commands = {
    reply: useReplyAction({ ...mail, useQuickReply }),
    replyAll: useReplyAllAction({ ...mail, useQuickReply }),
    quickReply: useReplyAction({ ...mail, useQuickReply: true }),
    quickReplyAll: useReplyAllAction({ ...mail, useQuickReply: true }),
    replyAllWithAttachments: useReplyAllWithAttachmentsAction(mail),
    forward: useForwardAction(mail),
    // The loaded ids of a select-all are only a part of it.
    forwardAsAttachment: onlyIf(!queryParams, useForwardAsAttachmentAction(input)),
    sendAll: useSendAllAction(mail),
    sendAgain: useSendAgainAction(mail),
    openInNewTab: useOpenInNewTabAction({ ...mail, type, sessionId }),
    openInPopupWindow: useOpenInPopupWindowAction({ type, id: isMail ? mailId : sessionId, trait }),
    download: useMailDownload({ ...mail, mailSubject }),
    print: useMailPrintAction({ mailId, charset, trait, openedText: input.openedText }),
    viewSource: useMailViewSourceAction({ mailId, charset }),
    markRead: useMarkReadAction(input),
    markUnread: useMarkUnreadAction(input),
    markImportant: useMarkAction(input, 'markImportant'),
    removeImportant: useMarkAction(input, 'removeImportant'),
    markFollowUp: useMarkAction(input, 'markFollowUp'),
    markComplete: useMarkAction(input, 'markComplete'),
    clearFlag: onlyIf(!isEml && mayBeFlagged, useBatchClearMatterAction(target)),
    addTag: onlyIf(!isEml, useBatchAddTagAction(target)),
    removeTag: onlyIf(!isEml, useBatchRemoveTagAction(target)),
    changeTags: useChangeTagsAction(input),
    move: useMoveMailAction(input),
    moveToDeleted,
    permanentlyDelete,
    saveToMailbox: onlyIf(isEml, useCopyMailAction({ mailId })),
    reportSpam: onlyIf(!isInSpam, useReportMailAction(input, 'spam')),
    reportPhishing: onlyIf(!isInSpam, useReportMailAction(input, 'phishing')),
    trustMail: onlyIf(isInSpam, trust.trustMail),
    trustSender: onlyIf(isInSpam, trust.trustSender),
    trustDomain: onlyIf(isInSpam, trust.trustDomain),
    createRule: useCreateRuleFromMailAction(input),
    manageRules: useManageMailRulesAction(),
    createEvent: useCreateEventFromMailAction({ ...mail, eventInfo }),
  };

  return {
    ...commands,
    /** Deletes permanently in the deleted folder, and moves there from everywhere else. */
    delete: folderId === SystemFolderIds.deleted ? permanentlyDelete : moveToDeleted,
    /** Does the same for another target, which may be chosen after the last rendering. */
    deleteTarget,
    contextHolder: Object.entries(commands).map(
      ([name, { contextHolder }]) =>
        contextHolder && <Fragment key={name}>{contextHolder}</Fragment>,
    ),
  };
}

export type MailMenuActions = ReturnType<typeof useMailMenuActions>;
