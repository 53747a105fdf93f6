import { focusRingCss, resetNativeButtonCss } from 'corvane-component';
import { styled } from 'styled-components';

export const LinkButton = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  flex: none;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  color: ${({ theme }) => theme.colorLinkPrimary};

  &:hover {
    text-decoration: underline;
  }

  &[aria-disabled='true'] {
    opacity: 0.5;
    text-decoration: none;
  }
`;
