import { CorVaneButtonCSS } from 'corvane-component';
import { css } from 'styled-components';

/**
 * Returns an element the kit button's look where a class name can be given but no button placed.
 */
export const CorVaneButtonClassName = 'corvane-button';

/** Part of the page's global style: the look behind `CorVaneButtonClassName`. */
export const GlobalCorVaneButtonCSS = css`
  .${CorVaneButtonClassName} {
    ${CorVaneButtonCSS}
  }
`;
