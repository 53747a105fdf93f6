/*
 * Shows a mail's attachments and decides what can be done with each of them.
 * `useAttachmentSummary` supplies the header row and the ref and highlight flag that the block has
 * to be given, so that the row's button can scroll to the block and highlight it.
 * `AttachmentBlock` renders nothing for a mail without files. Otherwise `Attachments` combines the
 * state of the mail, the user's permissions and the functions the client offers into the actions
 * of each card, and shares one preview among them.
 */
import {
  type AttachmentAction,
  CopyLOutlinedIcon,
  DownloadIcon,
  ForwardIcon,
  OpenTabIcon,
  VisibilityOutlinedIcon,
} from 'corvane-component';
import { type AttachmentEntry, type MailDetail, toForwardedAttachment } from 'corvane-core-sdk';
import { type Ref, useEffect, useRef, useState } from 'react';
import {
  useAccessPolicyPermissions,
  useApp,
  useFeatureSet,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { EventShield } from '../../shared/EventShield.tsx';
import {
  createAttachmentPreviewAction,
  useMailAttachPreview,
} from '../../shared/useMailAttachPreview.ts';
import type { HeaderGridItem } from '../header/HeaderGrid.tsx';
import { MailHeaderViewAttach } from '../header/MailHeaderViewAttach.tsx';
import { isLocked, isOperationForbidden, isSpam } from '../mailFacts.ts';
import { Block } from './listParts.ts';
import {
  type AttachmentCardActions,
  MailDetailAttachmentList,
} from './MailDetailAttachmentList.tsx';
import { MailDetailExternalAttachmentList } from './MailDetailExternalAttachmentList.tsx';
import { MailNormalAttachmentsSecurityScan } from './MailNormalAttachmentsSecurityScan.tsx';
import { useMailAttachmentOperations } from './useMailAttachmentOperations.tsx';

/**
 * How long the block stays highlighted, in milliseconds.
 */
const highlightMs = 1500;

/**
 * Regular files come first, then big ones, then external ones, so the header names a regular file
 * if there is one. Big attachments may be absent, and external ones spell their name field
 * differently.
 */
export const getFileNames = ({
  attachList,
  bigAttachList = [],
  externalAttachments,
}: MailDetail) => [
  ...[...attachList, ...bigAttachList].map(({ fileName }) => fileName),
  ...externalAttachments.map(({ filename }) => filename),
];

/** The header's attachment row, and the props that connect the block to its view button. */
export function useAttachmentSummary(fileNames: readonly string[]) {
  const { t } = useTranslation();
  const ref = useRef<HTMLDivElement>(null);
  const [isViewAttachHighlight, setIsViewAttachHighlight] = useState(false);
  useEffect(() => {
    if (!isViewAttachHighlight) return;
    // Switches the highlight off again by calling the setter with false. The cleanup stops the
    // timer if the component goes away first.
    const timer = setTimeout(setIsViewAttachHighlight, highlightMs, false);
    return () => clearTimeout(timer);
  }, [isViewAttachHighlight]);

  // The button is looked up by the highlight mark, so it gets the focus only if the highlight is
  // already rendered. `preventScroll` keeps the focus from disturbing the scrolling that was just
  // started.
  function scrollToBlock(options: ScrollIntoViewOptions) {
    ref.current?.scrollIntoView(options);
    ref.current
      ?.querySelector<HTMLElement>('[data-highlighted] button')
      ?.focus({ preventScroll: true });
  }

  // Yields one row at most. Three files give a single row with the first name and a count of 3,
  // and no files give no row.
  const headerItems = fileNames.slice(0, 1).map(
    (fileName): HeaderGridItem => ({
      key: 'attachments',
      label: t('label.colon.files'),
      value: (
        <MailHeaderViewAttach
          attachCount={fileNames.length}
          fileName={fileName}
          setIsViewAttachHighlight={setIsViewAttachHighlight}
          scrollToViewAttachRef={scrollToBlock}
        />
      ),
    }),
  );
  return { headerItems, block: { ref, isViewAttachHighlight } };
}

interface AttachmentBlockProps {
  mail: MailDetail;
  isViewAttachHighlight: boolean;
  highlightKeywords?: readonly string[];
  ref: Ref<HTMLDivElement>;
}

export function AttachmentBlock(props: AttachmentBlockProps) {
  // Checked before `Attachments` is mounted, so that its hooks do not run for a mail without
  // files.
  return getFileNames(props.mail).length > 0 && <Attachments {...props} />;
}

function Attachments({
  mail,
  isViewAttachHighlight,
  highlightKeywords,
  ref,
}: AttachmentBlockProps) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { forwardMailAttachments } = useApp().mail;
  const { disableMailAttachmentsSecurity } = useFeatureSet();
  const { attachmentPreview } = useAccessPolicyPermissions();
  const operations = useMailAttachmentOperations(mail);
  const { canDownload, deniedTooltip, downloadAttachment, openInLocalApplication } = operations;
  // Rules out forwarding below and is passed on to the preview. Spam and locked mails have further
  // limits of their own.
  const isRestricted = isOperationForbidden(mail) || Boolean(mail.endToEndEncrypted);

  // Spam and encrypted mails get no tab source. The file actions are handed over only where the
  // client has a function for them, and the one for mail files also needs the download permission
  // and a name ending in `.eml`.
  const preview = useMailAttachPreview(mail, {
    isRestricted,
    getTabSource:
      isSpam(mail) || mail.endToEndEncrypted
        ? undefined
        : ({ attachmentId }) => ({ type: 'mail', mailId: mail.mailId, attachmentId }),
    getFileActions: (attachment) => ({
      onDownload: downloadAttachment && (() => downloadAttachment(attachment)),
      onPreviewEml:
        canDownload && openInLocalApplication && attachment.fileName.endsWith('.eml')
          ? () => openInLocalApplication(attachment)
          : undefined,
      onOpenAfterDownload: openInLocalApplication && (() => openInLocalApplication(attachment)),
    }),
  });

  function getActions(attachment: AttachmentEntry): AttachmentCardActions {
    // A locked mail offers no menu entries, and opening a file only explains why.
    if (isLocked(mail)) {
      const explain = () => void message.warning(t('mail.attachment.locked'));
      return { onOpen: explain, actions: [], moreActions: [] };
    }
    // Returns a list of one or none, so that it can be spread into a menu. A function that the
    // client lacks leaves the entry out, while a denied download keeps it, disabled and with the
    // reason as its tooltip. With `canDownload` false and no `openInLocalApplication`, the
    // download entry is greyed out and the open entry is absent.
    const toAction = (
      look: Pick<AttachmentAction, 'key' | 'title' | 'icon'>,
      run: ((attachment: AttachmentEntry) => unknown) | undefined,
    ): AttachmentAction[] => {
      const disabled = canDownload ? undefined : { tooltip: deniedTooltip };
      return run ? [{ ...look, disabled, onClick: () => run(attachment) }] : [];
    };
    // Undefined when the client cannot forward or the mail is restricted, which makes `toAction`
    // leave the entry out.
    const forward =
      forwardMailAttachments && !isRestricted
        ? () => forwardMailAttachments([toForwardedAttachment(attachment)])
        : undefined;
    // Used by the card itself and by the preview entry, so both open the same preview.
    const onOpen = () => preview.show(attachment.attachmentId);
    return {
      onOpen,
      actions: toAction(
        { key: 'download', title: t('misctext.download'), icon: <DownloadIcon size={16} /> },
        downloadAttachment,
      ),
      moreActions: [
        createAttachmentPreviewAction({
          key: 'preview',
          title: t('mail.attachment.preview'),
          icon: <VisibilityOutlinedIcon size={16} />,
          attachmentPreview,
          disabledTooltip:
            attachmentPreview === 'denied' ? t('iam.operation.denied.tooltip') : undefined,
          onClick: onOpen,
        }),
        ...toAction(
          {
            key: 'open',
            title: t('attachment.openAfterDownload'),
            icon: <OpenTabIcon size={16} />,
          },
          openInLocalApplication,
        ),
        ...toAction(
          { key: 'forward', title: t('misctext.forward'), icon: <ForwardIcon size={16} /> },
          forward,
        ),
        ...toAction(
          { key: 'copy', title: t('mail.attachment.copy'), icon: <CopyLOutlinedIcon size={16} /> },
          operations.copyAttachment,
        ),
      ],
    };
  }

  // Goes to both lists, so that regular and external files are highlighted together and follow the
  // same download permission.
  const lists = { isViewAttachHighlight, canDownload };
  return (
    <Block ref={ref} role="group" aria-label={t('mail.attachment.list')}>
      <MailDetailAttachmentList
        {...lists}
        attachments={mail.attachList}
        bigAttachments={mail.bigAttachList}
        deniedTooltip={deniedTooltip}
        enableDrag={canDownload && !isLocked(mail) && !mail.endToEndEncrypted}
        disableThumbnails={isSpam(mail) || isLocked(mail)}
        highlightKeywords={highlightKeywords}
        getActions={getActions}
        onPackageAndDownload={operations.packageAndDownloadAttachments}
        handleDownloadBigAttachment={operations.downloadBigAttachment}
        normalAttachmentsSecurityIndictor={
          // The service can't look into encrypted files.
          !disableMailAttachmentsSecurity &&
          !mail.endToEndEncrypted && <MailNormalAttachmentsSecurityScan mailData={mail} />
        }
      />
      {mail.externalAttachments.length > 0 && (
        <MailDetailExternalAttachmentList {...lists} attachments={mail.externalAttachments} />
      )}
      <EventShield>{preview.previewNode}</EventShield>
    </Block>
  );
}
