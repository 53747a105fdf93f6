import { focusRingCss, resetNativeButtonCss } from 'corvane-component';
import { TagColorOptions } from 'corvane-core-sdk/constants';
import type { CSSProperties, KeyboardEvent } from 'react';
import { styled } from 'styled-components';

const ColorsInRow = 5;

const Swatches = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-content: flex-start;
  width: 160px;
  height: 66px;
`;

const Swatch = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  width: 24px;
  height: 24px;
  margin: 4px;
  border-radius: ${({ theme }) => theme.radiusTertiary};

  &:hover {
    box-shadow:
      0 0 0 2px ${({ theme }) => theme.colorBackgroundElevated},
      0 0 0 3px ${({ theme }) => theme.colorTextTertiary};
  }
`;

const FocusSteps: Record<string, number> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -ColorsInRow,
  ArrowDown: ColorsInRow,
};

function moveFocus(event: KeyboardEvent<HTMLElement>) {
  const step = FocusSteps[event.key];
  if (step === undefined) return;
  // The page around would scroll.
  event.preventDefault();
  const swatches = [...event.currentTarget.children];
  const focused = swatches.findIndex((swatch) => swatch.matches(':focus'));
  const next = swatches[focused + step];
  if (next instanceof HTMLElement) next.focus();
}

export interface TagColorSelectProps {
  onSelect: (selection: { color: string }) => void;
  style?: CSSProperties;
}

/** A menu of the colours that a tag or a calendar folder can have. */
export function TagColorSelect({ onSelect, style }: TagColorSelectProps) {
  return (
    <Swatches role="menu" style={style} onKeyDown={moveFocus}>
      {TagColorOptions.map((color, index) => (
        <Swatch
          key={color}
          type="button"
          role="menuitem"
          aria-label={color}
          tabIndex={index === 0 ? 0 : -1}
          style={{ backgroundColor: color }}
          onClick={() => onSelect({ color })}
        />
      ))}
    </Swatches>
  );
}
