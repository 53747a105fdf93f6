import { type ComponentProps, type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneTooltip, type CorVaneTooltipProps } from './CorVaneTooltip.tsx';

const HoverDelayMs = 400;

const Text = styled.span`
  position: relative;
`;

const Anchor = styled.span`
  position: absolute;
  inset: 0;
  pointer-events: none;
`;

export interface LazyTooltipTextProps extends Omit<ComponentProps<'span'>, 'title'> {
  /** Called only while the tooltip shows. */
  renderTitle: () => ReactNode;
  placement?: CorVaneTooltipProps['placement'];
  getPopupContainer?: CorVaneTooltipProps['getPopupContainer'];
  align?: CorVaneTooltipProps['align'];
}

/** Text for list rows: its tooltip is mounted only while the pointer rests on it. */
export function LazyTooltipText({
  renderTitle,
  placement,
  getPopupContainer,
  align,
  children,
  ...others
}: LazyTooltipTextProps) {
  const [hovered, setHovered] = useState<Element>();
  const leave = () => setHovered(undefined);
  return (
    <Text
      {...others}
      onMouseEnter={({ currentTarget }) => setHovered(currentTarget)}
      onMouseLeave={leave}
    >
      {children}
      {hovered && (
        <RestingTooltip
          renderTitle={renderTitle}
          placement={placement}
          getPopupContainer={getPopupContainer}
          align={align}
          hovered={hovered}
          onLeave={leave}
        />
      )}
    </Text>
  );
}

function RestingTooltip({
  renderTitle,
  hovered,
  onLeave,
  ...tooltip
}: Pick<LazyTooltipTextProps, 'renderTitle' | 'placement' | 'getPopupContainer' | 'align'> & {
  hovered: Element;
  onLeave: () => void;
}) {
  const [isResting, setIsResting] = useState(false);
  const leave = useEffectEvent(onLeave);
  useEffect(() => {
    const timer = setTimeout(() => setIsResting(true), HoverDelayMs);
    // React misses the leave event when the child under the pointer, such as an icon, was replaced.
    const leaving = new AbortController();
    const checkTarget = ({ target }: PointerEvent) => {
      if (!(target instanceof Node && hovered.contains(target))) leave();
    };
    document.addEventListener('pointerover', checkTarget, { signal: leaving.signal });
    return () => {
      clearTimeout(timer);
      leaving.abort();
    };
  }, [hovered]);
  return (
    isResting && (
      <CorVaneTooltip {...tooltip} open title={renderTitle()}>
        <Anchor />
      </CorVaneTooltip>
    )
  );
}
