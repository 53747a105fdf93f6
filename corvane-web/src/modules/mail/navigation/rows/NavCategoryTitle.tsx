import type { CSSProperties, MouseEvent, ReactNode } from 'react';
import { styled } from 'styled-components';
import { OverflowTooltipText } from './OverflowTooltipText.tsx';
import { type NavigationSize, RedDot } from './rowParts.ts';

const Title = styled.div`
  display: flex;
  align-items: center;
  height: 28px;
  padding-inline-end: 2px;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
  font-weight: 600;

  > ${RedDot} {
    margin-inline-start: 6px;
  }
`;

const MenuArea = styled.span`
  display: flex;
  margin-inline-start: auto;
`;

export interface NavCategoryTitleProps {
  text: string;
  leadingControl?: ReactNode;
  showRedDot?: boolean;
  menu?: ReactNode;
  onClick?: () => void;
  size?: NavigationSize;
  style?: CSSProperties;
}

function keepFromRow(event: MouseEvent) {
  event.preventDefault();
  event.stopPropagation();
}

export function NavCategoryTitle(props: NavCategoryTitleProps) {
  const { text, leadingControl, showRedDot, menu, onClick, size, style } = props;
  return (
    <Title data-testid="mail-nav-item" style={style} onClick={onClick}>
      {leadingControl}
      <OverflowTooltipText style={size === 'small' ? { paddingTop: 2 } : undefined}>
        {text}
      </OverflowTooltipText>
      {showRedDot && <RedDot data-testid="new-mail-title-red-dot" />}
      <MenuArea onClick={keepFromRow}>{menu}</MenuArea>
    </Title>
  );
}
