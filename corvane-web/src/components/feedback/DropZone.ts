import { styled } from 'styled-components';

/** Covers its positioned parent while something is dragged over it. */
export const DropZone = styled.div<{ $isEntered: boolean }>`
  position: absolute;
  /* Above an editor's sticky toolbar and popovers. */
  z-index: 1010;
  inset: 12px;
  display: grid;
  place-content: center;
  justify-items: center;
  gap: 12px;
  border: 2px dashed;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundContainer};
  color: ${({ theme, $isEntered }) => ($isEntered ? theme.colorLinkPrimary : theme.colorTextTertiary)};
  opacity: 0.95;

  /* A child that is replaced under the pointer would never report that the drag left it. */
  > * {
    pointer-events: none;
  }
`;
