import { getWatermarkGap } from 'corvane-utils';
import { lazy, Suspense } from 'react';

const Watermark = lazy(() => import('antd/es/watermark'));

/** Small enough to read a mail through it. */
const font = { fontSize: 12 };

export interface WatermarkTilesProps {
  text?: string | string[];
  imageUrl?: string;
  density?: number;
  rotation?: number;
}

/** Tiles a watermark over its positioned parent. */
export function WatermarkTiles({ text, imageUrl, density = 5, rotation = 0 }: WatermarkTilesProps) {
  const gap = getWatermarkGap(density);
  return (
    <Suspense>
      <Watermark
        content={text}
        image={imageUrl}
        rotate={rotation}
        gap={[gap, gap]}
        font={font}
        zIndex={1}
        style={{
          position: 'absolute',
          inset: 0,
          pointerEvents: 'none',
          // Browsers leave out backgrounds on paper.
          printColorAdjust: 'exact',
        }}
      />
    </Suspense>
  );
}
