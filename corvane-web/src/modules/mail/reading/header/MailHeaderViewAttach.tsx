import { textEllipsisCss } from 'corvane-component';
import { Trans } from 'react-i18next';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import { FileIcon } from '../attachments/FileIcon.tsx';

/** Wraps in a narrow pane, so that the button is never cut off. */
const Line = styled.span`
  flex: 1;
  min-width: 0;
  color: ${({ theme }) => theme.colorTextTertiary};

  > img {
    margin-right: 4px;
    vertical-align: -3px;
  }

  > button {
    margin-left: 8px;
    white-space: nowrap;
  }
`;

const Name = styled.bdi`
  ${textEllipsisCss}
  display: inline-block;
  max-width: 60%;
  vertical-align: bottom;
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
