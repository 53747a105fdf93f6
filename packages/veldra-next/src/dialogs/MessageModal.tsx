/*
 * Opens a message box from plain code and removes it again. Each call gets its own element and its
 * own React root under a shared container, so several messages can be open side by side.
 * Confirming or cancelling runs the caller's callback first and then destroys the root; the
 * returned handle destroys it without running either callback.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { createRoot } from 'react-dom/client';
import { styled } from 'styled-components';
import { Button } from '../components/Button.tsx';
import { Info20, Success20, Warning20 } from '../icons/index.ts';
import { ensureContainer } from '../modal/ensureContainer.ts';
import { ConfigContext, globalConfig } from '../theme/ConfigProvider.tsx';
import { COLORS } from '../theme/colors.ts';
import { Text } from '../typography/Text.tsx';
import { Modal } from './Modal.tsx';
import { ModalFooter } from './ModalFooter.tsx';

export interface MessageProps {
  type: 'info' | 'confirm' | 'success' | 'warning';
  title?: ReactNode;
  message?: ReactNode;
  confirmText?: string;
  cancelText?: string;
  onConfirm?: () => void;
  onCancel?: () => void;
  /** Covers the page, which can't be used meanwhile. */
  mask?: boolean;
}

const icons = {
  info: { Picture: Info20, color: COLORS.Primary },
  confirm: { Picture: Info20, color: COLORS.Primary },
  success: { Picture: Success20, color: COLORS.Success },
  warning: { Picture: Warning20, color: COLORS.Warning },
};

const Row = styled.div`
  display: flex;
  padding-top: 8px;
`;

const IconColumn = styled.div`
  flex: none;
  box-sizing: border-box;
  width: 40px;
  margin-top: 10px;
`;

const TextColumn = styled.div`
  flex: 1;
  min-width: 0;
  padding-left: 16px;

  /* A message without a title stands beside the middle of the icon. */
  &[data-untitled] {
    align-self: center;
    padding-top: 10px;
  }
`;

/**
 * The id of the one container that messages share; destroying a message removes its own element
 * and leaves the container.
 */
const hostId = 'vlx-message-root';

/** One message in a box of its own. */
function MessageModal({
  type,
  title,
  message,
  confirmText,
  cancelText,
  onConfirm,
  onCancel,
  mask,
  destroy,
}: MessageProps & { destroy: () => void }) {
  const confirmButton = useRef<HTMLButtonElement>(null);
  // Effects of child components run before this one, so the focus is set after the modal's own
  // opening effects.
  useEffect(() => confirmButton.current?.focus(), []);
  // An own-property check, because untyped callers can pass other strings: "toString" would
  // otherwise find an inherited member. An unknown type shows no icon.
  const icon = Object.hasOwn(icons, type) ? icons[type] : undefined;
  const hasCancel = type === 'confirm' || type === 'warning';
  const confirm = () => {
    // The callback runs while the message is still open. If it throws, destroy is not reached and
    // the message stays.
    onConfirm?.();
    destroy();
  };
  const cancel = () => {
    onCancel?.();
    destroy();
  };
  // There is no header, so the modal has no heading to be labelled by and a plain string title
  // becomes the label instead. It also means the box can't be dragged, though its corners still
  // resize it. An empty button text is passed on as undefined, just like one left out.
  return (
    <Modal
      visible
      role="alertdialog"
      aria-label={typeof title === 'string' ? title : undefined}
      className={`vlx-model-${type}`}
      style={{ width: 360 }}
      mask={mask}
      header={null}
      content={
        <Row>
          <IconColumn>{icon && <icon.Picture size={40} color={icon.color} />}</IconColumn>
          <TextColumn data-untitled={!title || undefined}>
            {title && <Text type="16M-H4">{title}</Text>}
            <Text>{message}</Text>
          </TextColumn>
        </Row>
      }
      footer={
        <ModalFooter
          cancel={hasCancel ? <Button>{cancelText || undefined}</Button> : null}
          confirm={<Button ref={confirmButton}>{confirmText || undefined}</Button>}
        />
      }
      onConfirm={confirm}
      onCancel={cancel}
    />
  );
}

/** Opens a message from code outside the component tree. */
export function openMessage(props: MessageProps): { destroy: () => void } {
  const element = document.createElement('div');
  ensureContainer(hostId).append(element);
  const root = createRoot(element);
  // Unmounting first lets the effects of the modal clean up while their element is still on the
  // page.
  const destroy = () => {
    root.unmount();
    element.remove();
  };
  // A separate root does not inherit context from the application, so the configuration is
  // provided here, as a copy of the global one at the time of opening.
  root.render(
    <ConfigContext value={{ ...globalConfig }}>
      <MessageModal {...props} destroy={destroy} />
    </ConfigContext>,
  );
  return { destroy };
}
