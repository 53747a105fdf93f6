/*
 * Shows that something is under way, as a status row with an indicator beside the given content.
 * The indicator is the image from the shared settings if they hold a URL, otherwise a ring that
 * CSS turns.
 */
import type { ReactNode } from 'react';
import { keyframes, styled } from 'styled-components';
import { COLORS, DanceDot } from 'veldra-next';
import { settings } from '../settings.ts';
import { MessageFrame } from './MessageFrame.ts';

const spin = keyframes`
  to {
    rotate: 1turn;
  }
`;

const Row = styled(MessageFrame)`
  display: flex;
  align-items: center;
  gap: 8px;

  img {
    width: 20px;
    height: 20px;
  }
`;

/**
 * The one transparent side makes the turn visible; a ring of a single color would seem to stand
 * still.
 */
const Spinner = styled.span`
  flex: none;
  box-sizing: border-box;
  width: 16px;
  height: 16px;
  border: 2px solid ${COLORS.Primary};
  border-right-color: transparent;
  border-radius: 50%;
  animation: ${spin} 0.9s linear infinite;
`;

/** The assistant works on something. */
export function ProcessingMessage({
  content,
  needDanceDot = false,
}: {
  content: ReactNode;
  needDanceDot?: boolean;
}) {
  return (
    <Row $isLoading role="status">
      {settings.loadingImageUrl ? <img src={settings.loadingImageUrl} alt="" /> : <Spinner />}
      <span>
        {content}
        {needDanceDot && <DanceDot dotNumber={3} />}
      </span>
    </Row>
  );
}
