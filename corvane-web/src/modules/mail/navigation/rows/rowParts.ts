import { focusRingCss, resetNativeButtonCss } from 'corvane-component';
import { styled } from 'styled-components';

export type NavigationSize = 'small' | 'default';

export const rowHeights = { small: 28, default: 32 };

export const RowButton = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: grid;
  flex: none;
  place-items: center;
  width: 24px;
  height: 24px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  outline-offset: -2px;
  color: ${({ theme }) => theme.colorTextTertiary};

  &:hover,
  &[aria-expanded='true'] {
    background: ${({ theme }) => theme.colorOverlayHover};
    color: ${({ theme }) => theme.colorTextPrimary};
  }

  &[aria-disabled='true'] {
    background: none;
    opacity: 0.4;
    cursor: not-allowed;
  }
`;

export const RedDot = styled.span`
  flex: none;
  width: 6px;
  height: 6px;
  border-radius: 50%;
  background: ${({ theme }) => theme.colorError};
`;

/** Stands for the counts of the folders that a collapsed one hides. */
export const HiddenUnreadDot = styled.span`
  flex: none;
  width: 8px;
  height: 8px;
  margin-inline: 8px 6px;
  border-radius: 50%;
  background: ${({ theme }) => theme.colorLinkPrimary};
`;

export const Count = styled.span`
  flex: none;
  padding: 0 6px 0 8px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
  font-variant-numeric: tabular-nums;
  font-weight: 400;

  &[data-count-type='unread'] {
    color: ${({ theme }) => theme.colorTextSecondary};
    font-weight: 600;
  }
`;
