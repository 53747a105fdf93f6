/*
 * Lays out one held mail for its reviewer: subject, sender and recipients, time, body and
 * attachments. The mail comes in complete as a prop, and nothing here decides on it. Access policy
 * is read in both components: the card uses it to restrict copying from the body, and the
 * attachment part to choose which actions a file gets. The building blocks come from the mail
 * module through `mailViews.ts`.
 */
import { type AttachmentAction, DownloadIcon, VisibilityOutlinedIcon } from 'corvane-component';
import type { AttachmentEntry, MailDetail } from 'corvane-core-sdk';
import { styled } from 'styled-components';
import { DateTimeDisplay, MailAvatarV2 } from '#web/components/index.ts';
import { useAccessPolicyPermissions, useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { MailSubject } from './MailSubject.tsx';
import {
  BodyWatermark,
  createAttachmentPreviewAction,
  MailBody,
  MailDetailAttachmentList,
  MailDetailExternalAttachmentList,
  MailRecipientDetail,
  Pane,
  PaneScroller,
  useAttachmentDownload,
  useBodyImageDownloadControl,
  useMailAttachPreview,
} from './mailViews.ts';

/**
 * The middle column may shrink to zero, and long addresses may break anywhere, so they can't push
 * the time out of the card.
 */
const Header = styled.div`
  display: grid;
  grid-template-columns: auto minmax(0, 1fr) auto;
  align-items: start;
  gap: 12px;
  padding-bottom: 16px;
  border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: 13px;
  overflow-wrap: anywhere;

  strong {
    color: ${({ theme }) => theme.colorTextPrimary};
    font-size: ${({ theme }) => theme.fontSizeM};
    font-weight: 600;
  }
`;

/**
 * The box is the reference for absolutely positioned children, and its own stacking context keeps
 * their z-indexes from competing with the rest of the pane.
 */
const Body = styled.div`
  position: relative;
  isolation: isolate;
  margin: 16px 0 24px;
`;

export function MailAuditDetailCard({ mail }: { mail: MailDetail }) {
  const { t } = useTranslation();
  const { timeZone: timeZoneId, utcOffsetMinutes } = useTimeZone();
  // Just the value `denied` forbids copying; with any other value the context menu and the text
  // selection stay available.
  const isCopyForbidden =
    useAccessPolicyPermissions().mailAndAttachmentDownloadAndShare === 'denied';
  const bodyImageDownloadControl = useBodyImageDownloadControl();
  const { displayName, displayEmail } = mail.from;

  return (
    <Pane aria-label={t('mail.detail.pane')} $standalone>
      <PaneScroller>
        <div style={{ padding: '20px var(--gutter) 24px' }}>
          <MailSubject subject={mail.subject || t('misctext.subject.none')} />
          <Header>
            <MailAvatarV2 displayName={displayName} displayEmail={displayEmail} />
            <div>
              <strong>{displayName}</strong> {displayEmail}
              <MailRecipientDetail to={mail.to} cc={mail.cc} bcc={mail.bcc} />
            </div>
            <DateTimeDisplay
              showTimeForElse
              timestamp={mail.timestamp}
              timeZoneId={timeZoneId}
              utcOffsetMinutes={utcOffsetMinutes}
            />
          </Header>
          <Body onContextMenu={(event) => isCopyForbidden && event.preventDefault()}>
            <MailBody
              body={mail.body ?? ''}
              isHtml={Boolean(mail.html)}
              defaultCollapsedQuote={Boolean(mail.replyMessageId)}
              showMentionedPeopleDetail
              disableBodySelection={isCopyForbidden}
              bodyImageDownloadControl={bodyImageDownloadControl}
            />
            <BodyWatermark />
          </Body>
          <Attachments mail={mail} />
        </div>
      </PaneScroller>
    </Pane>
  );
}

function Attachments({ mail }: { mail: MailDetail }) {
  const { t } = useTranslation();
  const { attachmentPreview } = useAccessPolicyPermissions();
  const { download, downloadBig, isOffered, isAllowed, deniedTooltip } = useAttachmentDownload();
  // `isOffered` decides whether a download is shown at all, and `isAllowed` whether it can be
  // used. The lists get the combination of both.
  const canDownload = isOffered && isAllowed;
  const preview = useMailAttachPreview(mail, {
    getFileActions: (file) => ({
      onDownload: isOffered ? () => download(file) : undefined,
      // A held mail is not the reviewer's to pass on.
      onForward: undefined,
    }),
  });

  // Builds the actions for one file. Opening the file and its preview action share `onOpen`, so
  // both lead to the same preview.
  function getActions(file: AttachmentEntry) {
    const onOpen = () => preview.show(file.attachmentId);
    const actions: AttachmentAction[] = [
      createAttachmentPreviewAction({
        key: 'preview',
        title: t('misctext.preview'),
        icon: <VisibilityOutlinedIcon size={16} />,
        onClick: onOpen,
        attachmentPreview,
        disabledTooltip:
          attachmentPreview === 'denied' ? t('iam.operation.denied.tooltip') : undefined,
      }),
    ];
    // Not offered leaves the preview as the single action. Offered but not allowed adds a disabled
    // download whose tooltip gives the reason, and with both the download can be clicked.
    if (isOffered) {
      actions.push({
        key: 'download',
        title: t('misctext.download'),
        icon: <DownloadIcon size={16} />,
        ...(isAllowed
          ? { onClick: () => download(file) }
          : { disabled: { tooltip: deniedTooltip } }),
      });
    }
    return { onOpen, actions, moreActions: [] };
  }

  // `previewNode` has to be rendered along with the lists, since `preview.show` has no other place
  // in this component to appear.
  return (
    <>
      <MailDetailAttachmentList
        attachments={mail.attachList}
        bigAttachments={mail.bigAttachList}
        canDownload={canDownload}
        deniedTooltip={deniedTooltip}
        getActions={getActions}
        handleDownloadBigAttachment={isOffered ? downloadBig : undefined}
      />
      <MailDetailExternalAttachmentList
        attachments={mail.externalAttachments}
        canDownload={canDownload}
      />
      {preview.previewNode}
    </>
  );
}
