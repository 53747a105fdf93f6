import { ReadEmailLOutlinedIcon } from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Area = styled.div`
  display: grid;
  place-content: center;
  justify-items: center;
  gap: 12px;
  height: 100%;
  color: ${({ theme }) => theme.colorTextTertiary};
`;

const Disc = styled.div`
  display: grid;
  place-items: center;
  width: 72px;
  height: 72px;
  border-radius: 50%;
  background: ${({ theme }) => theme.colorBackgroundSecondary};
  color: ${({ theme }) => theme.colorTextDisabled};
`;

/** The reading pane while nothing is open. */
export function NoMail() {
  const { t } = useTranslation();
  return (
    <Area>
      <Disc>
        <ReadEmailLOutlinedIcon size={32} />
      </Disc>
      {t('mail.frame.noMail')}
    </Area>
  );
}
