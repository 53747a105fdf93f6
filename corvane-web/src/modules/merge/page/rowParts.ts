import { focusRingCss, resetNativeButtonCss, textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';

export const Chips = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 4px;
  min-width: 0;
  padding: 8px 0;
`;

export const Chip = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: inline-flex;
  align-items: center;
  gap: 6px;
  max-width: 100%;
  height: 28px;
  padding: 0 10px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  background: ${({ theme }) => theme.colorOverlayHover};
  color: ${({ theme }) => theme.colorTextPrimary};
  font-size: 13px;
  cursor: pointer;

  &:hover:enabled {
    background: ${({ theme }) => theme.colorOverlayPress};
  }

  &:disabled {
    color: ${({ theme }) => theme.colorTextDisabled};
    cursor: not-allowed;
  }

  > span {
    ${textEllipsisCss}
  }

  > small {
    flex: none;
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: inherit;
  }

  > small[data-warning='true'] {
    color: ${({ theme }) => theme.colorTextErrorPrimary};
  }
`;
