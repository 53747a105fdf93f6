/*
 * Lays out a page of the template window: a bar on top, a footer below and a flexible body between
 * them. The bar and the footer keep their height, and the body takes what is left; its zero
 * minimum sizes let it become smaller than its content, so a scrolling child stays within the
 * window.
 */
import { CloseIcon, IconButton, LeftArrowIcon, textEllipsisCss } from 'corvane-component';
import type { CSSProperties, ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/**
 * A back button is pulled 12px to the left and so starts 12px from the edge, as far in as the
 * close button on the right. Without one, the title starts at the full 24px.
 */
const Bar = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  gap: 8px;
  height: 56px;
  padding: 0 12px 0 24px;
  border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};

  > button:first-child {
    margin-left: -12px;
  }
`;

/**
 * Takes the free width, which keeps the close button at the right end, and cuts a long title
 * short.
 */
const Title = styled.div`
  ${textEllipsisCss}
  flex: 1;
  font-size: ${({ theme }) => theme.fontSizeL};
  font-weight: 600;
`;

export interface HeaderProps {
  title: ReactNode;
  /**
   * When absent, no back button is drawn.
   */
  onBack?: () => void;
  onClose: () => void;
  containerStyle?: CSSProperties;
}

export function Header({ title, onBack, onClose, containerStyle }: HeaderProps) {
  const { t } = useTranslation();
  return (
    <Bar style={containerStyle}>
      {onBack && (
        <IconButton
          title={t('template.back')}
          icon={<LeftArrowIcon size={16} />}
          onClick={onBack}
        />
      )}
      <Title>{title}</Title>
      <IconButton
        data-modal-close
        title={t('misctext.close')}
        icon={<CloseIcon size={16} />}
        onClick={onClose}
      />
    </Bar>
  );
}

/** Fills the window between the header and the footer. */
export const PageBody = styled.div`
  display: flex;
  flex: 1;
  flex-direction: column;
  min-width: 0;
  min-height: 0;
`;

export const Footer = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  justify-content: flex-end;
  gap: 8px;
  padding: 12px 24px;
  border-top: 1px solid ${({ theme }) => theme.colorLineLight};
`;

export const Secondary = styled.span`
  color: ${({ theme }) => theme.colorTextSecondary};
`;
