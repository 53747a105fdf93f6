import {
  CorVaneButton,
  IconButton,
  SaveAsDraftLOutlinedIcon,
  SendLOutlinedIcon,
} from 'corvane-component';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ComposeAttachmentEntry } from '../attachments/ComposeAttachmentEntry.tsx';
import { useExternalAttachmentEntries } from '../attachments/useExternalAttachmentEntries.tsx';
import { MoreOptions } from '../options/MoreOptions.tsx';
import { DraftStatus } from './DraftStatus.tsx';
import type { ComposePageModel } from './useComposePage.ts';

export const Bar = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  gap: 4px;
  padding: 12px 16px;
`;

export const SendButton = styled(CorVaneButton)`
  && {
    min-width: 96px;
    margin-right: 8px;
  }
`;

export function ComposeActions({
  page,
  children,
}: {
  page: ComposePageModel;
  children?: ReactNode;
}) {
  const { t } = useTranslation();
  const { isCompact, isLocked, isSubmitting, onlineDocumentEntry } = page;
  const externalEntries = useExternalAttachmentEntries(page.composer);
  const save = {
    disabled: isLocked,
    icon: <SaveAsDraftLOutlinedIcon size={16} />,
    onClick: page.saveDraft,
  };
  return (
    <Bar>
      <SendButton
        type="primary"
        icon={<SendLOutlinedIcon size={16} />}
        aria-label={t('compose.send')}
        disabled={isLocked && !isSubmitting}
        loading={isSubmitting}
        onClick={page.send}
      >
        {t('compose.send')}
      </SendButton>
      {children}
      <ComposeAttachmentEntry
        ref={page.entryRef}
        composer={page.composer}
        compact={isCompact}
        disabled={isLocked}
        allowsLinks={!page.encryption.isEncrypted}
        extraEntries={[...(onlineDocumentEntry ? [onlineDocumentEntry] : []), ...externalEntries]}
        onAddOriginMailAttachments={page.addOriginAttachments}
      />
      {isCompact ? (
        <IconButton {...save} title={t('compose.save.draft')} />
      ) : (
        <CorVaneButton {...save} type="text">
          {t('compose.save.draft')}
        </CorVaneButton>
      )}
      <MoreOptions page={page} />
      <DraftStatus page={page} />
    </Bar>
  );
}
