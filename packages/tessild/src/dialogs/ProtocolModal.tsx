/*
 * Shows the agreement in a modal dialog with a confirm and a reject button. Its visibility is
 * local state that starts as true, and either answer sets it to false before the caller's callback
 * runs.
 */
import { useState } from 'react';
import { Button, Modal, ModalFooter } from 'veldra-next';
import { AgreementFrame, agreementTexts } from './AgreementFrame.tsx';

/** Asks for the agreement to use the assistant. It closes itself. */
export function ProtocolModal({
  onConfirm,
  onCancel,
  getContainer,
  locale,
}: {
  onConfirm?: () => void;
  onCancel?: () => void;
  getContainer?: () => HTMLElement | null | undefined;
  locale?: Partial<typeof agreementTexts>;
}) {
  // Nothing sets this back to true, so asking again takes a fresh mount, for instance with another
  // key.
  const [isVisible, setIsVisible] = useState(true);
  const closeWith = (report?: () => void) => () => {
    setIsVisible(false);
    report?.();
  };
  return (
    <Modal
      mask
      visible={isVisible}
      getContainer={getContainer}
      header={<div className="ai-modal-header">{locale?.title ?? agreementTexts.title}</div>}
      content={<AgreementFrame height={330} />}
      footer={
        <ModalFooter
          confirm={<Button>{locale?.confirm ?? agreementTexts.confirm}</Button>}
          cancel={<Button>{locale?.reject ?? agreementTexts.reject}</Button>}
        />
      }
      onConfirm={closeWith(onConfirm)}
      onCancel={closeWith(onCancel)}
    />
  );
}
