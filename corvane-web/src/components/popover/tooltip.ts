import {
  CorVaneTooltip as KitTooltip,
  CorVaneTooltipTextWrapper as KitTooltipTextWrapper,
} from 'corvane-component';

/** @deprecated Import it from `corvane-component`. */
export const CorVaneTooltip = KitTooltip;

/** @deprecated Import it from `corvane-component`. */
export const CorVaneTooltipTextWrapper = KitTooltipTextWrapper;
