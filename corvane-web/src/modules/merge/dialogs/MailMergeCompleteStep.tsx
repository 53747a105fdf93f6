/*
 * Renders the closing view of a step dialog, with a picture, a heading and one or two buttons. Its
 * centred layout is exported separately, so that a waiting view can share it.
 */
import type { ButtonProps } from 'antd';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { CorVaneButton } from '#web/components/index.ts';
import { assetsResolver } from '#web/service/assets/index.ts';

/**
 * Styles any `h2` inside it, so callers need no heading component of their own.
 */
export const CentredStep = styled.div`
  display: grid;
  justify-items: center;
  gap: 8px;
  padding: 24px 48px;
  color: ${({ theme }) => theme.colorTextSecondary};
  text-align: center;

  h2 {
    margin: 8px 0 0;
    color: ${({ theme }) => theme.colorTextPrimary};
    font-size: ${({ theme }) => theme.fontSizeL};
    font-weight: 600;
  }
`;

/**
 * The steps dialog hides its footer on the last step, so these buttons are the way on. The main
 * one takes focus when mounted and can be pressed from the keyboard at once.
 */
export function MailMergeCompleteStep({
  icon,
  title,
  description,
  actionText,
  actionType = 'primary',
  onAction,
  secondaryAction,
}: {
  /**
   * Only null or undefined brings up the success picture; `false` shows no picture at all.
   */
  icon?: ReactNode;
  title: string;
  description?: string;
  actionText: string;
  actionType?: ButtonProps['type'];
  onAction: () => void;
  secondaryAction?: { text: string; onAction: () => void };
}) {
  const picture = assetsResolver.resolve('image/success.svg');
  return (
    <CentredStep>
      {icon ?? <img src={picture} width={72} height={72} alt="success" />}
      <h2>{title}</h2>
      {description && <div>{description}</div>}
      <div style={{ display: 'flex', gap: 8, marginTop: 16 }}>
        {secondaryAction && (
          <CorVaneButton onClick={secondaryAction.onAction}>{secondaryAction.text}</CorVaneButton>
        )}
        <CorVaneButton autoFocus type={actionType} onClick={onAction}>
          {actionText}
        </CorVaneButton>
      </div>
    </CentredStep>
  );
}
