import { type ComponentProps, type ReactNode, useEffect, useRef, useState } from 'react';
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
  const [hover, setHover] = useState<'none' | 'entered' | 'resting'>('none');
  useEffect(() => {
    if (hover !== 'entered') return;
    // The pointer may have left in the meantime, with React still to render that.
    const rest = () => setHover((last) => (last === 'entered' ? 'resting' : last));
    const timer = setTimeout(rest, HoverDelayMs);
    return () => clearTimeout(timer);
  }, [hover]);

  // React misses the leave event when the child under the pointer, such as an icon, was replaced.
  const hovered = useRef<Element>(null);
  const isHovered = hover !== 'none';
  useEffect(() => {
    if (!isHovered) return;
    const leaving = new AbortController();
    const checkTarget = ({ target }: PointerEvent) => {
      if (!(target instanceof Node && hovered.current?.contains(target))) setHover('none');
    };
    document.addEventListener('pointerover', checkTarget, { signal: leaving.signal });
    return () => leaving.abort();
  }, [isHovered]);

  return (
    <Text
      {...others}
      onMouseEnter={({ currentTarget }) => {
        hovered.current = currentTarget;
        setHover('entered');
      }}
      onMouseLeave={() => setHover('none')}
    >
      {children}
      {hover === 'resting' && (
        <CorVaneTooltip
          open
          title={renderTitle()}
          placement={placement}
          getPopupContainer={getPopupContainer}
          align={align}
        >
          <Anchor />
        </CorVaneTooltip>
      )}
    </Text>
  );
}
