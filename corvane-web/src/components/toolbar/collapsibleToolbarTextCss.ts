import { css } from 'styled-components';

/** Far above the width of any label: the true width depends on the text and its language. */
const EXPANDED_MAX_WIDTH = '300px';

export interface CollapsibleToolbarTextProps {
  $show: boolean;
  /** Must be off while the toolbar measures itself: it would read a width on its way. */
  $animated: boolean;
  $animateMarginLeft?: boolean;
}

/** The text label of a toolbar button that folds away when space runs out. */
export const collapsibleToolbarTextCss = css<CollapsibleToolbarTextProps>`
  display: inline-block;
  max-width: ${({ $show }) => ($show ? EXPANDED_MAX_WIDTH : 0)};
  margin-left: ${({ $show }) => ($show ? 4 : 0)}px;
  overflow: hidden;
  opacity: ${({ $show }) => ($show ? 1 : 0)};
  white-space: nowrap;
  transition: ${({ $animated, $animateMarginLeft }) =>
    $animated
      ? `max-width 0.3s, opacity 0.1s${$animateMarginLeft ? ', margin-left 0.3s' : ''}`
      : 'none'};
`;
