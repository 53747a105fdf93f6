import { styled } from 'styled-components';
import { floatingPanelCss, keepEditorFocus } from './panelStyles.ts';

/** A row of controls that floats in the editor area, below the sticky toolbar. */
export const FloatingBar = styled.div.attrs({ role: 'toolbar', onMouseDown: keepEditorFocus })`
  ${floatingPanelCss}
  position: absolute;
  z-index: 2;
  display: flex;
  align-items: center;
  gap: 2px;
  width: max-content;
  padding: 3px;
  font-size: ${({ theme }) => theme.fontSizeS};
`;
