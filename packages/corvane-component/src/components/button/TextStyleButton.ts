import { styled } from 'styled-components';
import { focusRingCss } from '../styles/focusRing.ts';
import { resetNativeButtonCss } from './resetNativeButtonCss.ts';

/** A button that reads as text, in the colour of the text around it. */
export const TextStyleButton = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  border-radius: 2px;

  &:hover:not(:disabled) {
    text-decoration: underline;
    text-underline-offset: 2px;
  }

  &:disabled {
    color: ${({ theme }) => theme.buttonColorDefaultDisabledText};
    cursor: not-allowed;
  }
`;
