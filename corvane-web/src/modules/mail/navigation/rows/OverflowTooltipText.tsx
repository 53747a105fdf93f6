import { LazyTooltipText, textEllipsisCss } from 'corvane-component';
import { type ComponentProps, useRef } from 'react';
import { styled } from 'styled-components';

const Text = styled.span`
  ${textEllipsisCss}
  min-width: 0;
`;

// Anchored at the left, so that it stays put when the row's buttons appear.
const tooltipAlign = { offset: [-20, 0] };

export function OverflowTooltipText({
  showTooltipWhenOverflow = false,
  ...others
}: Omit<ComponentProps<'span'>, 'ref' | 'title'> & { showTooltipWhenOverflow?: boolean }) {
  const text = useRef<HTMLSpanElement>(null);
  if (!showTooltipWhenOverflow) return <Text {...others} />;
  const isCutOff = () => text.current && text.current.scrollWidth > text.current.clientWidth;
  return (
    <Text
      {...others}
      as={LazyTooltipText}
      ref={text}
      placement="topLeft"
      align={tooltipAlign}
      renderTitle={() => (isCutOff() ? others.children : undefined)}
    />
  );
}
