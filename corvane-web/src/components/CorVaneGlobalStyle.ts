import { createGlobalStyle } from 'styled-components';
import { GlobalCorVaneButtonCSS } from './button/corVaneButtonClass.ts';
import { CorVaneAutoCompleteGlobalCSS } from './input/CorVaneAutoComplete.tsx';
import { GlobalWithoutArrowPopoverCss } from './popover/WithoutArrowPopover.tsx';

/** The component styles that must be global. Render it once per page. */
export const CorVaneGlobalStyle = createGlobalStyle`
  ${GlobalCorVaneButtonCSS}
  ${CorVaneAutoCompleteGlobalCSS}
  ${GlobalWithoutArrowPopoverCss}
`;
