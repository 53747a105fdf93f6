import { Modal, type ModalProps } from 'antd';
import type { CSSProperties } from 'react';
import { designSpecModalMaskStyle } from './designSpec.tsx';
import { KeepFirstFocus } from './KeepFirstFocus.ts';
import { useFocusStaysAbove } from './useFocusStaysAbove.ts';
import { useReturnFocusOnUnmount } from './useReturnFocusOnUnmount.ts';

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
  useReturnFocusOnUnmount();
  const focusProps = useFocusStaysAbove();
  return (
    <Modal
      {...focusProps}
      centered
      footer={null}
      closable={false}
      mask={{ closable: false }}
      styles={{ mask: designSpecModalMaskStyle, container: { padding: 0 }, header: ReadOutOnly }}
      {...props}
    >
      <KeepFirstFocus />
      {children}
    </Modal>
  );
}
