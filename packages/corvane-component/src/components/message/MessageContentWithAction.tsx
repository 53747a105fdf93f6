import { type CSSProperties, type MouseEvent, memo, type ReactNode } from 'react';
import { styled } from 'styled-components';
import { CloseIcon } from '../../icons/index.ts';
import { CorVaneButton } from '../button/CorVaneButton.ts';
import { resetNativeButtonCss } from '../button/resetNativeButtonCss.ts';
import { focusRingCss } from '../styles/focusRing.ts';

const ActionLink = styled(CorVaneButton)`
  &&& {
    display: inline;
    height: 22px;
    padding: 0 8px;
    white-space: nowrap;
    cursor: default;
  }
`;

const Close = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  margin-left: 8px;
  border-radius: 2px;
  color: ${({ theme }) => theme.colorTextTertiary};

  &:hover {
    color: ${({ theme }) => theme.colorTextPrimary};
  }
`;

export interface MessageContentWithActionProps {
  content: ReactNode;
  action?: { title: string; onClick: () => void };
  onClose?: () => void;
  style?: CSSProperties;
}

/** The toast goes away with its buttons, and the next keys are meant for what the user was writing. */
const keepFocus = (event: MouseEvent) => event.preventDefault();

/** The content of a toast that offers something to do, a way to close it, or both. */
export const MessageContentWithAction = memo(
  ({ content, action, onClose, style }: MessageContentWithActionProps) => (
    <span style={style}>
      {content}
      {action && (
        <ActionLink type="link" onMouseDown={keepFocus} onClick={action.onClick}>
          {action.title}
        </ActionLink>
      )}
      {onClose && (
        <Close type="button" aria-label="close" onMouseDown={keepFocus} onClick={onClose}>
          <CloseIcon size={12} />
        </Close>
      )}
    </span>
  ),
);
