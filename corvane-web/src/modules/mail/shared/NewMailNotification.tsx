import { focusRingCss, resetNativeButtonCss } from 'corvane-component';
import { useState } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Bar = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: block;
  flex: none;
  width: 100%;
  overflow: hidden;
  outline-offset: -2px;
  background: ${({ theme }) => theme.colorPrimary3};
  color: ${({ theme }) => theme.colorLinkPrimary};
  font-size: ${({ theme }) => theme.fontSizeS};
  font-weight: 500;
  line-height: 32px;
  text-align: center;
  transition: height 0.3s ease-out;
`;

export interface NewMailNotificationProps {
  newMailCount: number;
  onClick?: () => void;
}

/** The bar above a list that counts newly arrived mail. It keeps its number while it closes. */
export function NewMailNotification({ newMailCount, onClick }: NewMailNotificationProps) {
  const { t } = useTranslation();
  const [newCount, setNewCount] = useState(newMailCount);
  if (newMailCount !== 0 && newMailCount !== newCount) setNewCount(newMailCount);
  const isOpen = newMailCount > 0;
  return (
    <Bar
      type="button"
      inert={!isOpen}
      aria-hidden={!isOpen}
      style={{ height: isOpen ? 32 : 0 }}
      onClick={() => onClick?.()}
    >
      {t('maillist.new.mail', { newCount, count: newCount })}
    </Bar>
  );
}
