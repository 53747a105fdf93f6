import { type CSSProperties, createContext, type ReactElement, type ReactNode, use } from 'react';
import { Popover, type PopoverAlign, type PopoverPosition } from 'react-tiny-popover';
import { keyframes, styled } from 'styled-components';
import { moveFocusInPanel } from './moveFocus.ts';
import { floatingPanelCss, POPOVER_Z_INDEX } from './panelStyles.ts';
import { POPOVER_CLOSE_DELAY_MS } from './usePopoverManager.ts';

/** Popovers render inside the editor, so that a dialog around it counts them as its own. */
export const PopoverParentContext = createContext<{ parent?: HTMLElement; boundary?: HTMLElement }>(
  {},
);

const fadeIn = keyframes`
  from {
    opacity: 0;
  }
`;

const ContentBox = styled.div`
  ${floatingPanelCss}
  animation: ${fadeIn} ${POPOVER_CLOSE_DELAY_MS}ms;
  transition: opacity ${POPOVER_CLOSE_DELAY_MS}ms;

  &[inert] {
    opacity: 0;
  }
`;

const belowThenAbove: PopoverPosition[] = ['bottom', 'top'];

export interface PopoverShellProps {
  open: boolean;
  closing: boolean;
  positions?: PopoverPosition[];
  align?: PopoverAlign;
  onClickOutside: (event: MouseEvent) => void;
  zIndex?: number;
  className?: string;
  testId?: string;
  style?: CSSProperties;
  contentRef?: (element: HTMLDivElement | null) => void;
  content: ReactNode;
  /** The anchor; it must accept a ref. */
  children: ReactElement;
}

export function PopoverShell({
  positions = belowThenAbove,
  align = 'start',
  zIndex = POPOVER_Z_INDEX,
  ...props
}: PopoverShellProps) {
  const { parent, boundary } = use(PopoverParentContext);
  return (
    <Popover
      isOpen={props.open || props.closing}
      positions={positions}
      align={align}
      padding={4}
      boundaryInset={8}
      parentElement={parent}
      boundaryElement={boundary}
      onClickOutside={props.onClickOutside}
      containerStyle={{ zIndex: String(zIndex) }}
      content={
        <ContentBox
          ref={props.contentRef}
          className={props.className}
          style={props.style}
          data-testid={props.testId}
          // What is typed while it fades out is for the text.
          inert={props.closing}
          data-panel
          onKeyDown={moveFocusInPanel}
        >
          {props.content}
        </ContentBox>
      }
    >
      {props.children}
    </Popover>
  );
}
