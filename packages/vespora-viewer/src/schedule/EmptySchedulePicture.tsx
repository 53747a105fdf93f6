/*
 * Draws a calendar sheet on a disc as inline SVG, with colours from the theme so that it follows a
 * change of theme.
 */
import { useTheme } from 'styled-components';

/**
 * Fifteen day marks in three rows of five. Day 7 is in column 2 of row 1, at x 174 and y 139. The
 * last mark ends at 236 by 174, inside the sheet.
 */
const days = Array.from({ length: 15 }, (_, day) => ({
  x: 128 + (day % 5) * 23,
  y: 118 + Math.floor(day / 5) * 21,
}));

export function EmptySchedulePicture() {
  const theme = useTheme();
  return (
    <svg aria-hidden="true" width="364" height="240" viewBox="0 0 364 240">
      <circle cx="182" cy="128" r="100" fill={theme.colorBackgroundSecondary} />
      <rect
        x="112"
        y="72"
        width="140"
        height="120"
        rx="12"
        fill={theme.colorBackgroundContainer}
        stroke={theme.colorBorderSecondary}
        strokeWidth="2"
      />
      <path
        d="M113 104V84a11 11 0 0 1 11-11h116a11 11 0 0 1 11 11v20Z"
        fill={theme.colorPrimary3}
      />
      <path
        d="M148 62v20M216 62v20"
        stroke={theme.colorPrimary}
        strokeWidth="6"
        strokeLinecap="round"
      />
      {days.map(({ x, y }) => (
        <rect
          key={`${x}-${y}`}
          x={x}
          y={y}
          width="16"
          height="14"
          rx="4"
          fill={theme.colorLineLight}
        />
      ))}
    </svg>
  );
}
