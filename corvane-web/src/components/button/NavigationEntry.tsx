import {
  CorVaneOverflowTooltipText,
  focusRingCss,
  resetNativeButtonCss,
  twoLinesCss,
} from 'corvane-component';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';

const EntryButton = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: grid;
  grid-template-columns: 18px minmax(0, 1fr);
  align-items: center;
  gap: 8px;
  width: 100%;
  min-height: 32px;
  padding: 6px 4px 6px 12px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  outline-offset: -2px;
  color: ${({ theme }) => theme.colorTextPrimary};
  line-height: 20px;
  text-align: start;

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &[aria-current] {
    background: ${({ theme }) => theme.colorBackgroundTagActivePrimary};
    color: ${({ theme }) => theme.colorTagActivePrimary};
    font-weight: 500;
  }
`;

const Name = styled(CorVaneOverflowTooltipText)`
  && {
    ${twoLinesCss}
  }
`;

/** A row of a module's navigation column that has no tree. */
export function NavigationEntry(props: {
  icon: ReactNode;
  name: string;
  isActive: boolean;
  onClick: () => void;
}) {
  return (
    <EntryButton
      type="button"
      aria-current={props.isActive ? 'page' : undefined}
      onClick={props.onClick}
    >
      {props.icon}
      <Name>{props.name}</Name>
    </EntryButton>
  );
}
