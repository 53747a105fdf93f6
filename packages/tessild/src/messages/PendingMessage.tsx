/*
 * Shows a selected text in shortened form, with the whole of it in a hover popover, and below it
 * the actions that apply. Everything except content and onClose goes on to ActionButtons
 * unchanged; getContainer also places the popover here.
 */
import { styled } from 'styled-components';
import { COLORS, overflowEllipsis, Popover } from 'veldra-next';
import { TextButton } from '../TextButton.ts';
import { ActionButtons, type ActionButtonsProps } from './ActionButtons.tsx';
import { Caption, MessageFrame } from './MessageFrame.ts';

const Selected = styled.div`
  margin: 4px 0 8px;
  ${overflowEllipsis(2)}
`;

/**
 * Line breaks of the selected text are kept, and a text taller than half the window scrolls.
 */
const Whole = styled.div`
  max-width: 360px;
  max-height: 50vh;
  padding: 8px 12px;
  overflow: auto;
  white-space: pre-wrap;
  overflow-wrap: anywhere;
`;

/**
 * Positioned against MessageFrame, which is position: relative. The icon strokes with currentColor
 * and so follows the colour set here.
 */
const CloseButton = styled(TextButton)`
  position: absolute;
  top: 8px;
  right: 8px;
  width: 24px;
  height: 24px;
  padding: 4px;
  color: ${COLORS.Text_3};

  svg {
    display: block;
    width: 16px;
    height: 16px;
  }
`;

/** Offers what can be done with a selected text. */
export function PendingMessage({
  content,
  onClose,
  ...actions
}: ActionButtonsProps & {
  /** The selected text. */
  content: string;
  onClose?: () => void;
}) {
  // The loading look is fixed on, so the border is animated for as long as this is shown.
  return (
    <MessageFrame $isLoading>
      <Caption>选取原文：</Caption>
      <Popover
        trigger="hover"
        placement="top"
        getContainer={actions.getContainer}
        content={<Whole>{content}</Whole>}
      >
        <Selected>{content}</Selected>
      </Popover>
      <Caption>针对选区：</Caption>
      <ActionButtons {...actions} />
      <CloseButton type="button" aria-label="关闭" onClick={onClose}>
        <svg viewBox="0 0 16 16" aria-hidden="true">
          <path d="M3.5 3.5l9 9m0-9l-9 9" stroke="currentColor" strokeWidth="1.2" />
        </svg>
      </CloseButton>
    </MessageFrame>
  );
}
