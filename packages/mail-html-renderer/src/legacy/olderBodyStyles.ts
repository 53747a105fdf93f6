import { baseStyles } from '../frame/bodyStyles.ts';
import { previewButtonClass } from './previewButton.ts';
import { measuringAttribute } from './scaling/analyseBody.ts';

/** A mail looks the same in both views, except for what the scaling adds. */
export const olderBodyStyles = `${baseStyles}
@layer {
  body > [${measuringAttribute}]:first-child + * { margin-top: 0; }
  .${previewButtonClass} {
    position: absolute;
    top: 4px;
    right: 4px;
    z-index: 1;
    padding: 2px 10px;
    border: 1px solid #c4c9d2;
    border-radius: 6px;
    background: #fff;
    color: #1b1f26;
    font: 12px/20px var(--mail-page-font, sans-serif);
    cursor: pointer;
    opacity: 0;
    user-select: none;
  }
  :hover > .${previewButtonClass}, .${previewButtonClass}:focus-visible { opacity: 1; }
}`;
