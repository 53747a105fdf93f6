import { useId } from 'react';
import { IconSvg } from 'veldra-next/icons';
import { aiGradientStops } from './aiGradient.ts';
import { patchPallIcon } from './patchPallIcon.tsx';

function AIColoredStarsFilled() {
  const gradientId = useId();
  return (
    <IconSvg width="1em" height="1em" fill="none" viewBox="0 0 24 24">
      <defs>
        <linearGradient id={gradientId} x1="0%" y1="100%" x2="100%" y2="0%">
          {aiGradientStops.map(([offset, color]) => (
            <stop key={offset} offset={offset} stopColor={color} />
          ))}
        </linearGradient>
      </defs>
      <path
        d="M19.5 13.5a1.48 1.48 0 0 1-0.98 1.4L13.69 16.69l-1.78 4.84a1.49 1.49 0 0 1-2.8 0L7.31 16.69l-4.84-1.78a1.49 1.49 0 0 1 0-2.81L7.31 10.31l1.78-4.84a1.49 1.49 0 0 1 2.81 0L13.69 10.31l4.84 1.78A1.48 1.48 0 0 1 19.5 13.5ZM14.25 4.5h1.5V6a0.75 0.75 0 0 0 1.5 0V4.5h1.5a0.75 0.75 0 0 0 0-1.5H17.25V1.5a0.75 0.75 0 0 0-1.5 0V3H14.25a0.75 0.75 0 0 0 0 1.5Zm8.25 3h-0.75V6.75a0.75 0.75 0 0 0-1.5 0v0.75h-0.75a0.75 0.75 0 0 0 0 1.5h0.75v0.75a0.75 0.75 0 0 0 1.5 0V9h0.75a0.75 0.75 0 0 0 0-1.5Z"
        fill={`url(#${gradientId})`}
      />
    </IconSvg>
  );
}

/** Marks what the assistant made, in its colours. */
export const AIColoredStarsFilledIcon = patchPallIcon(AIColoredStarsFilled);
