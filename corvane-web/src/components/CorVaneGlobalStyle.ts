import { createGlobalStyle } from 'styled-components';
import { GlobalCorVaneButtonCSS } from './button/corVaneButtonClass.ts';
import { CorVaneAutoCompleteGlobalCSS } from './input/CorVaneAutoComplete.tsx';
import { GlobalWithoutArrowPopoverCss } from './popover/WithoutArrowPopover.tsx';

/** The part of the components' look that only a global style can give: render it once per page. */
export const CorVaneGlobalStyle = createGlobalStyle`
  ${GlobalCorVaneButtonCSS}
  ${CorVaneAutoCompleteGlobalCSS}
  ${GlobalWithoutArrowPopoverCss}
`;
