import { focusRingCss, resetNativeButtonCss } from 'corvane-component';
import { styled } from 'styled-components';

export const SuggestionButton = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: inline-flex;
  align-items: center;
  gap: 6px;
  height: 28px;
  padding: 0 12px;
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
  border-radius: 14px;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: 13px;

  &:hover,
  &[aria-expanded='true'] {
    background: ${({ theme }) => theme.colorOverlayHover};
    color: ${({ theme }) => theme.colorTextPrimary};
  }
`;
