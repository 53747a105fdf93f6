import { createGlobalStyle } from 'styled-components';
import { GlobalCorVaneButtonCSS } from './button/corVaneButtonClass.ts';
import { CorVaneAutoCompleteGlobalCSS } from './input/CorVaneAutoComplete.tsx';
import { GlobalWithoutArrowPopoverCss } from './popover/WithoutArrowPopover.tsx';

/** The component styles that must be global. Render it once per page. */
export const CorVaneGlobalStyle = createGlobalStyle`
  ${GlobalCorVaneButtonCSS}
  ${CorVaneAutoCompleteGlobalCSS}
  ${GlobalWithoutArrowPopoverCss}

  /*
   * The virtual list is a tab stop, but hides its focus by an inline style. With a current row, the
   * ring is around that row.
   */
  [data-virtuoso-scroller]:focus-visible:not(:has([role='row'][data-active])) {
    outline: 2px solid ${({ theme }) => theme.colorLinkPrimary} !important;
    outline-offset: -2px;
  }

  /* It tells screen readers the key of the chosen option, such as "0". The select describes itself by the label. */
  [aria-live]:has(+ .ant-select-single) {
    display: none;
  }
`;
