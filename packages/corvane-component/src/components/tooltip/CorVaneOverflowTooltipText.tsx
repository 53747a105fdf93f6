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

/** Text that shows itself whole in a tooltip when it is cut off; on one line unless styled otherwise. */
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
    const { scrollWidth, clientWidth, scrollHeight, clientHeight, textContent } =
      event.currentTarget;
    // Tall glyphs may reach a little over their line.
    const isCutOff = scrollWidth > clientWidth || scrollHeight > clientHeight + 8;
    setTitle(isCutOff ? textContent.trim() : undefined);
  };

  return (
    <CorVaneTooltip title={title} placement={placement} align={align}>
      <OneLine data-overflow-tooltip {...others} onMouseEnter={updateTitle} />
    </CorVaneTooltip>
  );
}
