import { DownArrowIcon, textEllipsisCss } from 'corvane-component';
import { useCallback } from 'react';
import type { IEditor } from 'roosterjs-content-model-types';
import { styled } from 'styled-components';
import { useEditorUi } from '../core/useEditorUi.ts';
import { findControls } from '../popovers/moveFocus.ts';
import { ToolbarButton, type ToolbarButtonProps } from './ToolbarButton.tsx';

export const iconSize = 16;

/** What a popover is attached to. */
export const ItemAnchor = styled.span`
  display: inline-flex;
  align-items: center;
`;

const Arrow = styled.span`
  display: inline-flex;
  flex: none;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

const SelectLabel = styled.span`
  ${textEllipsisCss}
  flex: 1;
  font-size: 12px;
  text-align: left;
`;

export function SelectButton({
  width,
  children,
  ...props
}: ToolbarButtonProps & { width: number }) {
  return (
    <ToolbarButton {...props} role="combobox" style={{ width, gap: 4 }}>
      <SelectLabel>{children}</SelectLabel>
      <Arrow>
        <DownArrowIcon size={10} />
      </Arrow>
    </ToolbarButton>
  );
}

export function ArrowButton(props: ToolbarButtonProps) {
  return (
    <ToolbarButton {...props} style={{ minWidth: 14, padding: 0 }}>
      <Arrow>
        <DownArrowIcon size={10} />
      </Arrow>
    </ToolbarButton>
  );
}

/** Returns a function that runs an editing command and refreshes the toolbar. */
export function useRunCommand() {
  const { session } = useEditorUi();
  return (command: (editor: IEditor) => void) => {
    session.editor.focus();
    command(session.editor);
    session.updateFormatState();
  };
}

/** The props of a toolbar popover and of the button that opens it. */
export function useItemPopover(key: string) {
  const { popovers } = useEditorUi();
  const runCommand = useRunCommand();
  const close = () => popovers.close(key);
  const isClosing = popovers.isClosing(key);
  const isOpen = popovers.isOpen(key) && !isClosing;

  // Opened by keyboard, the panel takes the focus; opened by mouse, the body keeps it.
  const contentRef = useCallback((panel: HTMLElement | null) => {
    if (!panel || !(panel.ownerDocument.activeElement instanceof HTMLButtonElement)) return;
    // The panel is attached to the page only at the end of this commit.
    queueMicrotask(() => {
      const selected = panel.querySelector<HTMLElement>('[aria-selected="true"]');
      (selected ?? findControls(panel)[0])?.focus({ preventScroll: true });
    });
  }, []);

  return {
    close,
    shell: { open: isOpen, closing: isClosing, onClickOutside: close, contentRef },
    trigger: {
      'aria-haspopup': true,
      'aria-expanded': isOpen,
      onClick: () => (isOpen ? close() : popovers.open(key)),
    },
    choose(command: (editor: IEditor) => void) {
      runCommand(command);
      close();
    },
  };
}
