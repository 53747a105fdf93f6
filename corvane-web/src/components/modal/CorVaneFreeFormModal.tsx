import { Modal, type ModalProps } from 'antd';
import type { CSSProperties } from 'react';
import { DialogFocus } from './DialogFocus.tsx';
import { designSpecModalMaskStyle } from './designSpec.tsx';
import { dialogFocusProps } from './dialogFocusProps.ts';

const ReadOutOnly: CSSProperties = {
  position: 'absolute',
  width: 1,
  height: 1,
  overflow: 'hidden',
  clipPath: 'inset(50%)',
};

/**
 * An empty dialog: its content brings everything, the ways out too. The title isn't shown, it
 * tells screen readers what has opened.
 */
export function CorVaneFreeFormModal({ children, ...props }: ModalProps) {
  return (
    <Modal
      {...dialogFocusProps}
      centered
      footer={null}
      closable={false}
      mask={{ closable: false }}
      styles={{ mask: designSpecModalMaskStyle, container: { padding: 0 }, header: ReadOutOnly }}
      {...props}
    >
      <DialogFocus />
      {children}
    </Modal>
  );
}
