import { css, keyframes, styled } from 'styled-components';
import { BORDER_RADIUS, BOX_SHADOWS, COLORS } from 'veldra-next';
import { getStr } from './getStr.ts';

const turn = keyframes`${getStr(72)}`;

/** The box of a message. Its border moves while the assistant works. */
export const MessageFrame = styled.div<{ $isLoading?: boolean }>`
  position: relative;
  box-sizing: border-box;
  max-width: 100%;
  padding: 12px 16px;
  border: 1px solid ${COLORS.Line};
  border-radius: ${BORDER_RADIUS.LARGE};
  color: ${COLORS.Text_1};
  background: ${COLORS.Background};
  box-shadow: ${BOX_SHADOWS.Shadow_S};
  font-size: 14px;
  line-height: 22px;
  overflow-wrap: anywhere;

  ${({ $isLoading }) =>
    $isLoading &&
    css`
      border-color: transparent;
      box-shadow: none;
      animation: ${turn} 3s linear infinite;

      @media (prefers-reduced-motion: reduce) {
        animation-play-state: paused;
      }
    `}
`;

export const Caption = styled.div`
  color: ${COLORS.Text_3};
  font-size: 12px;
  line-height: 18px;
`;
