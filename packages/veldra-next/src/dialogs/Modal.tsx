/*
 * Renders a dialog through a portal and lets the user move it by its header and resize it by its
 * corners. The outer component mounts the inner one just while visible, so each opening starts
 * with fresh state. After mounting, an aligner places the box, and the dragger and the resizers
 * then work through the aligner's offset functions. The confirm and cancel callbacks reach the
 * footer through a context, so a custom footer can use them too.
 */
import { type ComponentProps, type ReactNode, useEffect, useId, useMemo, useRef } from 'react';
import { createPortal } from 'react-dom';
import { styled } from 'styled-components';
import { createAligner } from '../modal/createAligner.ts';
import { createDragger } from '../modal/createDragger.ts';
import { createResizers } from '../modal/createResizer.ts';
import type { WindowPlacement } from '../modal/placementAligner.ts';
import { mergeRestProps } from '../props/mergeProps.ts';
import { COLORS } from '../theme/colors.ts';
import { floatingSurface } from '../theme/floatingSurface.ts';
import { ModalActionsContext, ModalFooter } from './ModalFooter.tsx';
import { getDialogProps, useOpenDialog } from './useOpenDialog.ts';

/**
 * The display value overrides the browser's rule that hides a closed dialog, so this element must
 * be rendered just while the modal is visible. The auto insets clear the browser's own placement
 * and leave the position to the aligner.
 */
const Box = styled.dialog`
  ${floatingSurface}
  position: fixed;
  z-index: 1000;
  inset: auto;
  display: flex;
  flex-direction: column;
  width: 480px;
  min-width: min(240px, 100vw - 16px);
  max-width: calc(100vw - 16px);
  min-height: 96px;
  max-height: calc(100vh - 16px);
  overflow: hidden;
  line-height: 22px;
  outline: none;

  &::backdrop {
    background: transparent;
  }

  &[data-mask]::backdrop {
    background: ${COLORS.Mask};
  }
`;

/**
 * Touch actions are off so that the browser does not take a drag with the finger for scrolling;
 * the corner handles need the same.
 */
const Header = styled.div`
  flex: none;
  padding: 20px 24px 0;
  font-size: 16px;
  font-weight: 500;
  line-height: 24px;
  cursor: move;
  touch-action: none;
  user-select: none;
`;

/**
 * The zero minimum height lets this part shrink and scroll inside the column when the box reaches
 * its maximum height.
 */
const Content = styled.div`
  flex: auto;
  min-height: 0;
  padding: 16px 24px;
  overflow: auto;
  overflow-wrap: anywhere;
`;

const Handle = styled.span`
  position: absolute;
  width: 12px;
  height: 12px;
  touch-action: none;

  &[data-corner='LT'] {
    top: 0;
    left: 0;
    cursor: nwse-resize;
  }

  &[data-corner='RT'] {
    top: 0;
    right: 0;
    cursor: nesw-resize;
  }

  &[data-corner='LB'] {
    bottom: 0;
    left: 0;
    cursor: nesw-resize;
  }

  &[data-corner='RB'] {
    right: 0;
    bottom: 0;
    cursor: nwse-resize;
  }
`;

export interface ModalProps extends Omit<ComponentProps<'dialog'>, 'content'> {
  visible: boolean;
  /** The modal is moved by its header. */
  header?: ReactNode;
  content?: ReactNode;
  /** `ModalFooter` with its two buttons unless given. */
  footer?: ReactNode;
  /** Covers the page, which can't be used meanwhile. */
  mask?: boolean;
  /**
   * Read when the modal opens; a later change has no effect until it is opened again.
   */
  placement?: WindowPlacement;
  getContainer?: () => HTMLElement | null | undefined;
  onConfirm?: () => void;
  /** The user has declined, or pressed Escape. */
  onCancel?: () => void;
}

function OpenModal({
  header,
  content,
  footer = <ModalFooter />,
  mask = false,
  placement = 'center',
  onConfirm,
  onCancel,
  ...rest
}: Omit<ModalProps, 'visible' | 'getContainer'>) {
  const dialog = useRef<HTMLDialogElement>(null);
  const headerId = useId();
  useOpenDialog(dialog, mask);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the placement counts when it opens.
  useEffect(() => {
    const box = dialog.current;
    if (!box) return;
    const { getOffset, setOffset, destroy } = createAligner(box, placement);
    // The direct-child selector keeps markup inside the content from being taken for the header.
    // Without a header there is no handle, and so no dragging.
    const handle = box.querySelector<HTMLElement>(':scope > [data-part="header"]');
    const dragger = handle && createDragger(handle, getOffset, setOffset);
    const handles = [...box.querySelectorAll<HTMLElement>(':scope > [data-corner]')];
    // The names rely on document order, which is the order of the corner list in the markup below:
    // LT, RT, LB, RB. Reordering that list would tie corners to the wrong handles.
    const [leftTop, rightTop, leftBottom, rightBottom] = handles;
    const resizers =
      leftTop && rightTop && leftBottom && rightBottom
        ? createResizers([leftTop, rightTop, leftBottom, rightBottom], box, getOffset, setOffset)
        : undefined;
    return () => {
      // Taken down in reverse order of creation, because the resizers and the dragger use the
      // aligner's offset functions.
      resizers?.destory();
      dragger?.destroy();
      destroy();
    };
  }, []);

  // Memoised so that the footer's context value stays the same object until a callback changes.
  // Callers that pass new functions on each render still cause an update each time.
  const actions = useMemo(() => ({ onConfirm, onCancel }), [onConfirm, onCancel]);
  // Checked against null and undefined alone, so an empty string or 0 still renders a header to
  // drag the modal by.
  const hasHeader = header !== null && header !== undefined;
  return (
    <ModalActionsContext value={actions}>
      <Box
        ref={dialog}
        data-mask={mask || undefined}
        aria-labelledby={hasHeader ? headerId : undefined}
        {...mergeRestProps(rest, 'vlx-modal', undefined, getDialogProps(onCancel))}
      >
        {hasHeader && (
          <Header id={headerId} data-part="header">
            {header}
          </Header>
        )}
        <Content>{content}</Content>
        {footer}
        {(['LT', 'RT', 'LB', 'RB'] as const).map((corner) => (
          <Handle key={corner} data-corner={corner} />
        ))}
      </Box>
    </ModalActionsContext>
  );
}

/** A dialog that the user can move and resize. */
export function Modal({ visible, getContainer, ...props }: ModalProps) {
  // Closing unmounts the dialog, so an offset reached by dragging is not kept. A container
  // function that returns null or undefined falls back to the body.
  return visible && createPortal(<OpenModal {...props} />, getContainer?.() ?? document.body);
}

Modal.Footer = ModalFooter;
