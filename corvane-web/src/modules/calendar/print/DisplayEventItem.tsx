/*
 * Renders one calendar event as a box of fixed height, with its subject clamped to the whole lines
 * of text that fit. The event's colour reaches the border, the tinted background and the dot
 * through the CSS variable `--color`, which is set on the outer element. Callers position the box
 * through `style`, which is spread last and so overrides the height and line height set here.
 */
import type { CSSProperties } from 'react';
import { styled } from 'styled-components';
import { paper } from './paper.ts';

const Line = styled.div`
  box-sizing: border-box;
  display: flex;
  gap: 2px;
  min-width: 0;
  overflow: hidden;

  &[data-border='true'] {
    padding: 0 2px;
    border: 1px solid var(--color);
    border-left-width: 3px;
    border-radius: 2px;
    background: color-mix(in srgb, var(--color) 10%, white);
  }

  &[data-border='false'] {
    padding: 1px 2px;
  }
`;

const Text = styled.div`
  display: -webkit-box;
  flex: 1;
  min-width: 0;
  overflow: hidden;
  -webkit-box-orient: vertical;
`;

export function DisplayEventItem({
  color,
  subject,
  height,
  textLineHeight = 18,
  showDot,
  showBorder = true,
  showLeftArrow,
  showRightArrow,
  style,
  className,
}: {
  color: string;
  subject: string;
  height: number;
  textLineHeight?: number;
  showDot?: boolean;
  showBorder?: boolean;
  showLeftArrow?: boolean;
  showRightArrow?: boolean;
  style?: CSSProperties;
  className?: string;
}) {
  // The 2 pixels are the top and bottom border, or the padding that replaces them. A height of 30
  // with 12 pixel lines gives floor(28 / 12) = 2 lines; a box lower than one line still gets one.
  const lines = Math.max(1, Math.floor((height - 2) / textLineHeight));
  // `||` rather than `??`, because an event without a known colour arrives here with an empty
  // string.
  const colors = { '--color': color || paper.faintInk };
  return (
    <Line
      className={className}
      data-border={showBorder}
      data-printed-event={subject}
      style={{ ...colors, height, lineHeight: `${textLineHeight}px`, ...style }}
    >
      {showDot && <span style={{ color: 'var(--color)', scale: '1.5' }}>•</span>}
      {showLeftArrow && <span>◂</span>}
      <Text
        style={{
          maxHeight: lines * textLineHeight,
          WebkitLineClamp: lines,
          wordBreak: lines === 1 ? 'break-all' : undefined,
        }}
      >
        {subject}
      </Text>
      {showRightArrow && <span>▸</span>}
    </Line>
  );
}
