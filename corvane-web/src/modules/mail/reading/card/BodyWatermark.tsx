import { ok } from 'corvane-err-utils';
import { useMemo } from 'react';
import { WatermarkTiles } from '#web/components/index.ts';
import { type MailBodyWatermark, useAsyncResult, useFeatureSet } from '#web/hooks/index.ts';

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
  const { type, text, imageUrl } = useGlobalMailBodyWatermark();
  const { density, rotation } = useFeatureSet().watermarkConfig ?? {};
  if (type === 'none') return null;
  return <WatermarkTiles text={text} imageUrl={imageUrl} density={density} rotation={rotation} />;
}
