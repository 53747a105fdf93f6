import { focusRingCss, resetNativeButtonCss, UpArrowOutlinedIcon } from 'corvane-component';
import type { SessionMail } from 'corvane-core-sdk';
import type { MouseEvent } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { isDraft } from '../../commands/index.ts';

/** Lies between the subject and the first mail's header, where it covers neither. */
const Rail = styled.div`
  position: relative;
  z-index: 1;
  display: flex;
  justify-content: center;
  height: 0;
`;

const Button = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: flex;
  flex: none;
  align-items: center;
  gap: 4px;
  height: 24px;
  margin-top: -13px;
  padding: 0 12px 0 8px;
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
  border-radius: 12px;
  background: ${({ theme }) => theme.colorBackgroundContainer};
  color: ${({ theme }) => theme.colorLinkPrimary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

/** Tells of mails and drafts that have joined above what the user reads, and scrolls to them. */
export function JoinedAboveButton({
  mails,
  onClick,
}: {
  mails: readonly SessionMail[];
  onClick: (event: MouseEvent) => void;
}) {
  const { t } = useTranslation();
  const mail = mails.find((one) => !isDraft(one)) ?? mails[0];
  if (!mail) return null;
  return (
    <Rail>
      <Button onClick={onClick}>
        <UpArrowOutlinedIcon size={14} />
        {isDraft(mail) ? t('mail.session.draft') : mail.from.displayName || mail.from.displayEmail}
      </Button>
    </Rail>
  );
}
