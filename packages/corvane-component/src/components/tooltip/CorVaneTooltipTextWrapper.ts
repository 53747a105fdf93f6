import { styled } from 'styled-components';
import { textEllipsisCss } from '../styles/textEllipsis.ts';

/** Wraps plain text, so that it can be the anchor of a tooltip, and keeps it to one line. */
export const CorVaneTooltipTextWrapper = styled.span`
  display: inline-block;
  max-width: 100%;
  vertical-align: bottom;
  ${textEllipsisCss}
`;
