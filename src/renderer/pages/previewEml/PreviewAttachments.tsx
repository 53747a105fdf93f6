import { AttachmentBox, AttachmentCardListContainer, DownloadIcon } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import type { ParsedAttachment } from 'corvane-mime';
import { getFileExtensionByName } from 'corvane-spec';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import { useState } from 'react';
import { styled } from 'styled-components';
import { callBridge } from '#common/bridge/callBridge.ts';
import { ErrorMessage } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { resolveFileTypeImageSrcPath } from '#web/service/assets/index.ts';
import { norvo } from '../../norvo.ts';

const Section = styled.section`
  margin: 16px 0;

  h2 {
    margin: 0 0 8px;
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: 13px;
    font-weight: 500;
  }

  [role='alert'] {
    color: ${({ theme }) => theme.colorError};
  }
`;

export function PreviewAttachments({ attachments }: { attachments: readonly ParsedAttachment[] }) {
  const { t } = useTranslation();
  const [error, setError] = useState<BasicError>();

  async function save({ name, data }: ParsedAttachment) {
    const saved = await callBridge(norvo.previewEml.saveAttachment({ name, data }));
    setError(saved.isErr() ? saved.value : undefined);
  }

  return (
    <Section>
      <h2>{t('previewEml.attachments', { count: attachments.length })}</h2>
      <AttachmentCardListContainer>
        {attachments.map((file, index) => (
          <AttachmentBox
            // biome-ignore lint/suspicious/noArrayIndexKey: names can repeat, and the list never changes.
            key={index}
            name={file.name}
            description={convertFileSizeToDisplayString(file.data.length)}
            fallbackIcon={
              <img alt="" src={resolveFileTypeImageSrcPath(getFileExtensionByName(file.name))} />
            }
            actions={[
              {
                key: 'save',
                title: t('misctext.save'),
                icon: <DownloadIcon />,
                onClick: () => save(file),
              },
            ]}
            onClick={() => save(file)}
          />
        ))}
      </AttachmentCardListContainer>
      {error && (
        <div role="alert">
          <ErrorMessage
            message={error.message || t('previewEml.save.failed')}
            code={error.code}
            t={t}
          />
        </div>
      )}
    </Section>
  );
}
