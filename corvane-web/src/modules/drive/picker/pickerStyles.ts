import { focusRingCss, resetNativeButtonCss, textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';

export const PlainButton = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  ${textEllipsisCss}
  padding: 4px 8px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  text-align: start;

  &:hover:not([aria-disabled='true']) {
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

export const Muted = styled.span`
  flex: none;
  color: ${({ theme }) => theme.colorTextSecondary};
`;
