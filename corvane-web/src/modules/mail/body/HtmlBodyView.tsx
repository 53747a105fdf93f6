import { HtmlRendererV2, type HtmlRendererV2Props } from 'mail-html-renderer';
import type { HtmlRendererProps } from 'mail-html-renderer/legacy';
import { type ComponentType, createElement, lazy, Suspense, useState } from 'react';
import { useFeatureSet } from '#web/hooks/index.ts';
import { loadWidgetKitTexts } from '#web/service/i18n/loadWidgetKitTexts.ts';

let loadedOlderView: ComponentType<HtmlRendererProps> | undefined;

const LazyOlderView = lazy(async () => {
  const [{ HtmlRenderer }] = await Promise.all([
    import('mail-html-renderer/legacy'),
    loadWidgetKitTexts(),
  ]);
  loadedOlderView = HtmlRenderer;
  return { default: HtmlRenderer };
});

function OlderView(props: HtmlRendererProps) {
  // A lazy component suspends once even if its chunk is there, and React then waits up to 300 ms.
  const [View] = useState(() => loadedOlderView ?? LazyOlderView);
  return <Suspense>{createElement(View, props)}</Suspense>;
}

/** A mail's HTML in the view that the user has chosen. */
export function HtmlBodyView({ previewLabel, ...props }: HtmlRendererProps) {
  const isNewer = useFeatureSet().mailBodyRendererV2?.enable ?? true;
  const sharedProps: HtmlRendererV2Props = props;
  if (isNewer) return <HtmlRendererV2 {...sharedProps} />;
  return <OlderView {...props} previewLabel={previewLabel} />;
}
