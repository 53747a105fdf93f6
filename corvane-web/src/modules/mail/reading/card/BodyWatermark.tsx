import { ok } from 'corvane-err-utils';
import { getWatermarkGap } from 'corvane-utils';
import { lazy, Suspense, useMemo } from 'react';
import { type MailBodyWatermark, useAsyncResult, useFeatureSet } from '#web/hooks/index.ts';

const Watermark = lazy(() => import('antd/es/watermark'));

/** Small enough to read the mail through it. */
const font = { fontSize: 12 };

const noWatermark: MailBodyWatermark = { type: 'none' };

export function useGlobalMailBodyWatermark(): MailBodyWatermark {
  const { getMailBodyWatermark } = useFeatureSet();
  const load = useMemo(
    () => getMailBodyWatermark && (async () => ok(await getMailBodyWatermark())),
    [getMailBodyWatermark],
  );
  return useAsyncResult(load).data ?? noWatermark;
}

/** Tiles the account's watermark over its positioned parent. */
export function BodyWatermark() {
  const watermark = useGlobalMailBodyWatermark();
  const { density = 5, rotation = 0 } = useFeatureSet().watermarkConfig ?? {};
  if (watermark.type === 'none') return null;
  const gap = getWatermarkGap(density);
  return (
    <Suspense>
      <Watermark
        content={watermark.text}
        image={watermark.imageUrl}
        rotate={rotation}
        gap={[gap, gap]}
        font={font}
        zIndex={1}
        style={{ position: 'absolute', inset: 0, pointerEvents: 'none' }}
      />
    </Suspense>
  );
}
