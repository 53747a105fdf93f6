import { MoreLOutlinedIcon } from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ToolbarButton } from '../toolbar/ToolbarButton.tsx';

const Button = styled(ToolbarButton)`
  align-self: flex-start;
  gap: 4px;
  height: 24px;
  margin: 0 16px 12px;
  background: ${({ theme }) => theme.colorBackgroundTagPrimary};
`;

/** Stands for the quoted mail under the text, and puts it back into the editor. */
export function ShowQuoteButton(props: { disabled?: boolean; onClick: () => void }) {
  const { t } = useTranslation();
  return (
    <Button {...props}>
      <MoreLOutlinedIcon size={16} />
      {t('editor.quote.show')}
    </Button>
  );
}
