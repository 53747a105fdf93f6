/*
 * Builds the menu's icons as SVG components, each from one path drawn on a 16 by 16 grid.
 */
import type { SVGProps } from 'react';

/**
 * The caller's props are spread after the defaults, so a passed width, stroke or aria-hidden wins.
 * Left alone, an icon follows the font size and the text colour.
 */
const createIcon = (path: string) =>
  function Icon(props: SVGProps<SVGSVGElement>) {
    return (
      <svg
        width="1em"
        height="1em"
        viewBox="0 0 16 16"
        fill="none"
        stroke="currentColor"
        strokeLinecap="round"
        strokeLinejoin="round"
        aria-hidden
        {...props}
      >
        <path d={path} />
      </svg>
    );
  };

export const Paste = createIcon('M5.5 3.5h-2v10h9v-10h-2M5.5 2.5h5v2h-5zM6 8h4M6 10.5h4');
export const Copy = createIcon('M5.5 5.5h8v8h-8zM3.5 10.5h-1v-8h8v1');
export const Cut = createIcon(
  'M4.5 2.5l5.5 8M11.5 2.5l-5.5 8M6 12a1.5 1.5 0 1 1-3 0a1.5 1.5 0 1 1 3 0M13 12a1.5 1.5 0 1 1-3 0a1.5 1.5 0 1 1 3 0',
);
export const Select = createIcon('M6 2.5h4M8 2.5v11M6 13.5h4M3 5.5v5M13 5.5v5');
export const SelectAll = createIcon(
  'M2.5 5v-2.5h2.5M11 2.5h2.5v2.5M13.5 11v2.5h-2.5M5 13.5h-2.5v-2.5M5 6h6M5 8h6M5 10h4',
);
