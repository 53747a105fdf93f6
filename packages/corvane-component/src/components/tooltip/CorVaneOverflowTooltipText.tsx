import { type ComponentProps, type MouseEvent, useState } from 'react';
import { styled } from 'styled-components';
import { textEllipsisCss } from '../styles/textEllipsis.ts';
import { CorVaneTooltip, type CorVaneTooltipProps } from './CorVaneTooltip.tsx';

// A block, because the browser reports no client width for inline elements.
const OneLine = styled.span`
  display: block;
  ${textEllipsisCss}
`;

export interface CorVaneOverflowTooltipTextProps extends ComponentProps<'span'> {
  placement?: CorVaneTooltipProps['placement'];
  align?: CorVaneTooltipProps['align'];
}

/** Text on one line that shows itself whole in a tooltip when it is cut off. */
export function CorVaneOverflowTooltipText({
  placement,
  align,
  onMouseEnter,
  ...others
}: CorVaneOverflowTooltipTextProps) {
  const [title, setTitle] = useState<string>();

  // Measured each time: rows give their text less room while they show their actions.
  const updateTitle = (event: MouseEvent<HTMLSpanElement>) => {
    onMouseEnter?.(event);
    const { scrollWidth, clientWidth, textContent } = event.currentTarget;
    setTitle(scrollWidth > clientWidth ? textContent.trim() : undefined);
  };

  return (
    <CorVaneTooltip title={title} placement={placement} align={align}>
      <OneLine data-overflow-tooltip {...others} onMouseEnter={updateTitle} />
    </CorVaneTooltip>
  );
}
