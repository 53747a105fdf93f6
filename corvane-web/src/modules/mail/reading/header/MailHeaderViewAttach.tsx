import { textEllipsisCss } from 'corvane-component';
import { Trans } from 'react-i18next';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import { FileIcon } from '../attachments/FileIcon.tsx';

const Line = styled.span`
  display: flex;
  align-items: center;
  gap: 4px;
  min-width: 0;
  color: ${({ theme }) => theme.colorTextTertiary};
  white-space: nowrap;

  > button {
    margin-left: 4px;
  }
`;

const Name = styled.bdi`
  ${textEllipsisCss}
  color: ${({ theme }) => theme.colorTextPrimary};
`;

// A prop rather than an interpolated value, so that a name can't pass for the text's markup.
const FileName = ({ fileName }: { fileName: string }) => <Name title={fileName}>{fileName}</Name>;

export function MailHeaderViewAttach({
  attachCount,
  fileName,
  setIsViewAttachHighlight,
  scrollToViewAttachRef,
}: {
  attachCount: number;
  fileName: string;
  setIsViewAttachHighlight: (isHighlighted: boolean) => void;
  scrollToViewAttachRef: (options: ScrollIntoViewOptions) => void;
}) {
  const { t } = useTranslation();
  return (
    <Line>
      <Trans
        i18nKey={
          attachCount === 1 ? 'mail.detail.header.attach.one' : 'mail.detail.header.attach.more'
        }
        values={{ count: attachCount }}
        components={{
          icon: <FileIcon fileName={fileName} size={16} alt={fileName} />,
          name: <FileName fileName={fileName} />,
        }}
      />
      <LinkButton
        onClick={(event) => {
          event.stopPropagation();
          setIsViewAttachHighlight(true);
          scrollToViewAttachRef({ block: 'end', behavior: 'instant' });
        }}
      >
        {t('mail.detail.header.attach.view')}
      </LinkButton>
    </Line>
  );
}
