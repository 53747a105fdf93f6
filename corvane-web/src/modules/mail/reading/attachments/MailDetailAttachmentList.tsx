/*
 * Shows a mail's ordinary and large attachments as cards below a line with their count and total
 * size, or nothing if there are none. What an ordinary card does comes from the caller through
 * `getActions`, while a large card's download is built here from `canDownload` and the link's
 * expiry. Images pass through LazyThumbnailWrapper, which calls `renderCard` again once it has a
 * URL.
 */
import {
  type AttachmentAction,
  AttachmentBox,
  DownloadIcon,
  useRunningFn,
} from 'corvane-component';
import type { AttachmentEntry } from 'corvane-core-sdk';
import type { BigAttachmentEntry } from 'corvane-request-routes';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import type { DragEvent, ReactNode } from 'react';
import { styled } from 'styled-components';
import { ExpiryLabel, useBigAttachmentExpiry } from '#web/components/index.ts';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type AttachmentDragData, useAttachmentDragDataAccessor } from '../../shared/dragData.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import { useKeywordHighlight } from '../useKeywordHighlight.ts';
import { FileIcon } from './FileIcon.tsx';
import { LazyThumbnailWrapper } from './LazyThumbnailWrapper.tsx';
import { Cards, ListLabel, SummaryLine } from './listParts.ts';

/**
 * Both forms need the style: a denied download sets `disabled`, running packaging sets only
 * `aria-disabled`.
 */
const PackageLink = styled(LinkButton)`
  margin-left: auto;

  &:disabled,
  &[aria-disabled='true'] {
    color: ${({ theme }) => theme.colorTextDisabled};
    text-decoration: none;
    cursor: not-allowed;
  }
`;

/**
 * Goes by the end of the name, in either case: "Photo.JPEG" counts as an image, "photo.png.zip"
 * doesn't.
 */
const hasThumbnail = ({ fileName }: AttachmentEntry) =>
  /\.(?:bmp|gif|jpe?g|png|webp)$/i.test(fileName);

/**
 * One array for all renders. A literal `[]` as the default would give the expiry hook a new list
 * on each render.
 */
const none: readonly never[] = [];

export interface AttachmentCardActions {
  /** What a click on the card does. */
  onOpen?: () => unknown;
  actions: readonly AttachmentAction[];
  moreActions: readonly AttachmentAction[];
}

export interface MailDetailAttachmentListProps {
  attachments: readonly AttachmentEntry[];
  bigAttachments?: readonly BigAttachmentEntry[];
  isViewAttachHighlight?: boolean;
  /**
   * Governs the package link and the large cards. Ordinary cards show what `getActions` returns,
   * so the caller must apply the permission there.
   */
  canDownload: boolean;
  /** Why downloading isn't allowed. */
  deniedTooltip?: string;
  /**
   * Called while rendering, and again when a thumbnail's URL arrives, so it must have no side
   * effects.
   */
  getActions: (attachment: AttachmentEntry) => AttachmentCardActions;
  /**
   * Without it, the summary line has no package link.
   */
  onPackageAndDownload?: () => unknown;
  handleDownloadBigAttachment?: (attachment: BigAttachmentEntry) => unknown;
  /**
   * Shown only if there is at least one ordinary attachment, as large ones aren't what it speaks
   * about.
   */
  normalAttachmentsSecurityIndictor?: ReactNode;
  highlightKeywords?: readonly string[];
  enableDrag?: boolean;
  /** For mail whose images must not load unasked. */
  disableThumbnails?: boolean;
}

export function MailDetailAttachmentList(props: MailDetailAttachmentListProps) {
  const { attachments, bigAttachments = none, canDownload, deniedTooltip, enableDrag } = props;
  const { onPackageAndDownload, handleDownloadBigAttachment } = props;
  const { t } = useTranslation();
  const { accountId } = useCoreSDK();
  const dragData = useAttachmentDragDataAccessor();
  const getExpiry = useBigAttachmentExpiry(bigAttachments);
  const setHighlighted = useKeywordHighlight(props.highlightKeywords);
  const [isPackaging, packageAll] = useRunningFn(async () => onPackageAndDownload?.());

  const all = [...attachments, ...bigAttachments];
  // This return must stay below the hooks, which React needs in the same order on each render,
  // even when the list becomes empty.
  if (all.length === 0) return null;

  const getCardProps = (dragged: AttachmentDragData['attachments'][number]) => ({
    name: dragged.data.fileName,
    fallbackIcon: <FileIcon fileName={dragged.data.fileName} />,
    onDragStart: enableDrag
      ? ({ dataTransfer }: DragEvent) => {
          // The browser's transfer gets only the key as a type. The attachment itself, with the
          // account it belongs to, goes through `setDragSourceData`.
          dataTransfer.setData(dragData.key, '');
          dragData.setDragSourceData({ accountId, attachments: [dragged] });
        }
      : undefined,
  });

  function renderCard(attachment: AttachmentEntry, thumbnailSrc?: string) {
    const { onOpen, actions, moreActions } = props.getActions(attachment);
    return (
      <AttachmentBox
        key={attachment.attachmentId}
        {...getCardProps({ type: 'normal', data: attachment })}
        description={convertFileSizeToDisplayString(attachment.size)}
        thumbnailSrc={thumbnailSrc || undefined}
        actions={actions}
        moreMenu={{ label: t('mail.attachment.more'), actions: moreActions }}
        onClick={onOpen}
      />
    );
  }

  function renderBigCard(attachment: BigAttachmentEntry) {
    const expiry = getExpiry(attachment);
    const isExpired = expiry?.severity === 'expired';
    // Expiry comes before denial: if the link has expired and downloading is denied too, the
    // tooltip names the expiry, as permission wouldn't help.
    const disabled =
      canDownload && !isExpired ? undefined : { tooltip: isExpired ? expiry.label : deniedTooltip };
    // The card and its download button share this handler, so a disabled attachment ignores a
    // click on either.
    const onClick = disabled ? undefined : () => handleDownloadBigAttachment?.(attachment);
    const download = {
      key: 'download',
      title: t('misctext.download'),
      icon: <DownloadIcon size={16} />,
    };
    return (
      <AttachmentBox
        key={attachment.downloadUrl ?? attachment.attachmentId}
        {...getCardProps({ type: 'big', data: attachment })}
        description={
          <>
            {convertFileSizeToDisplayString(attachment.size)}
            {expiry && <ExpiryLabel {...expiry} />}
          </>
        }
        actions={handleDownloadBigAttachment && [{ ...download, disabled, onClick }]}
        onClick={onClick}
      />
    );
  }

  // Counts only links that are about to expire. One that has already expired is marked on its own
  // card and doesn't bring up the tip.
  const isExpiring = bigAttachments.some(
    (attachment) => getExpiry(attachment)?.severity === 'warning',
  );
  // Sizes are added up as bytes and formatted once, so rounding in the cards doesn't add up in the
  // total. While packaging runs, the link loses its click handler, which prevents a second start.
  return (
    <>
      <SummaryLine>
        <ListLabel>{t('mail.attachment.count', { count: all.length })}</ListLabel>
        <span>{convertFileSizeToDisplayString(all.reduce((sum, { size }) => sum + size, 0))}</span>
        {isExpiring && <span>{t('mail.attachment.expiryTip')}</span>}
        {attachments.length > 0 && props.normalAttachmentsSecurityIndictor}
        {onPackageAndDownload && (
          <PackageLink
            title={deniedTooltip}
            disabled={!canDownload}
            // Disabled itself, it would lose the focus.
            aria-disabled={isPackaging || undefined}
            onClick={isPackaging ? undefined : packageAll}
          >
            {t('attachments.packageAndDownload')}
          </PackageLink>
        )}
      </SummaryLine>
      <Cards ref={setHighlighted} data-highlighted={props.isViewAttachHighlight}>
        {attachments.map((attachment) =>
          hasThumbnail(attachment) && !props.disableThumbnails ? (
            <LazyThumbnailWrapper
              key={attachment.attachmentId}
              attachment={attachment}
              render={(url) => renderCard(attachment, url)}
            />
          ) : (
            renderCard(attachment)
          ),
        )}
        {bigAttachments.map(renderBigCard)}
      </Cards>
    </>
  );
}
