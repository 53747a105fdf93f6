import {
  type AttachmentAction,
  AttachmentBox,
  DeleteLOutlinedIcon,
  DownloadIcon,
  RefreshIcon,
  VisibilityOutlinedIcon,
} from 'corvane-component';
import type { ComposeAttachment } from 'corvane-core-sdk';
import { getFileExtensionByName } from 'corvane-spec';
import type { CSSProperties, ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { resolveFileTypeImageSrcPath } from '#web/service/assets/index.ts';
import { getErrorText } from './attachmentTexts.ts';
import { AttachmentSizeText, UploadProgressBar } from './uploadProgress.tsx';

const attachmentItemWidth = 266;

const List = styled.div<{ $flows: boolean }>`
  display: ${({ $flows }) => ($flows ? 'flex' : 'grid')};
  flex-wrap: wrap;
  grid-template-columns: repeat(auto-fill, minmax(min(${attachmentItemWidth}px, 100%), 1fr));
  gap: 8px;
`;

const Item = styled.div`
  position: relative;
  min-width: 0;
`;

export const Failure = styled.span`
  color: ${({ theme }) => theme.colorTextError};
`;

/** An absent operation is not offered. */
export type AttachmentOperations = Partial<
  Record<'onAdd' | 'onPreview' | 'onDownload' | 'onRetry' | 'onDelete', () => unknown>
> & { tag?: ReactNode };

interface ComposeAttachmentListProps {
  attachments: readonly ComposeAttachment[];
  getOperations: (attachment: ComposeAttachment) => AttachmentOperations;
  leadingItem?: ReactNode;
  defaultAttachmentTag?: ReactNode;
  attachmentItemVariant?: 'default' | 'compact';
  attachmentItemStyle?: CSSProperties;
  style?: CSSProperties;
}

export function ComposeAttachmentList(props: ComposeAttachmentListProps) {
  const { attachments, leadingItem, attachmentItemStyle } = props;
  const { t } = useTranslation();
  if (attachments.length === 0 && !leadingItem) return null;
  const itemStyle = {
    width: leadingItem ? attachmentItemWidth : undefined,
    ...attachmentItemStyle,
  };

  function renderItem(attachment: ComposeAttachment) {
    const { id, filename, status } = attachment;
    const operations = props.getOperations(attachment);
    const {
      onPreview,
      onDownload,
      onRetry,
      onDelete,
      tag = props.defaultAttachmentTag,
    } = operations;
    const actions: AttachmentAction[] = [
      {
        title: t('misctext.preview'),
        icon: <VisibilityOutlinedIcon size={16} />,
        onClick: onPreview,
      },
      { title: t('misctext.download'), icon: <DownloadIcon size={16} />, onClick: onDownload },
      { title: t('misctext.retry'), icon: <RefreshIcon size={16} />, onClick: onRetry },
      { title: t('misctext.delete'), icon: <DeleteLOutlinedIcon size={16} />, onClick: onDelete },
    ].flatMap((action) => (action.onClick ? { ...action, key: action.title } : []));
    const error = status === 'FAILED' && getErrorText(attachment, t);
    const iconSrc = resolveFileTypeImageSrcPath(getFileExtensionByName(filename));
    const isCompact = props.attachmentItemVariant === 'compact' && !error;
    return (
      <Item key={id} role="group" aria-label={filename} style={itemStyle}>
        <AttachmentBox
          name={filename}
          isCompact={isCompact}
          fallbackIcon={<img src={iconSrc} alt="" height={isCompact ? 24 : 32} />}
          actions={actions}
          onClick={operations.onAdd ?? onPreview}
          description={
            error ? (
              <Failure role="alert" title={error}>
                {error}
              </Failure>
            ) : (
              <AttachmentSizeText attachment={attachment} tag={tag} />
            )
          }
        />
        <UploadProgressBar attachment={attachment} />
      </Item>
    );
  }

  return (
    <List
      role="group"
      aria-label={t('compose.label.attach.list')}
      $flows={Boolean(leadingItem)}
      style={props.style}
    >
      {leadingItem}
      {attachments.map(renderItem)}
    </List>
  );
}
