import { type ComponentType, lazy, Suspense, useRef } from 'react';
import { useKeysAheadOfPanel } from '#web/components/index.ts';

function PanelLoading() {
  const place = useRef<HTMLDivElement>(null);
  useKeysAheadOfPanel(place);
  return <div ref={place} style={{ width: 264, height: 240 }} />;
}

/** A picker that loads on first use. Until then it keeps its place in the popup, and what is typed. */
export function lazyPanel<Props extends object>(load: () => Promise<ComponentType<Props>>) {
  const Panel = lazy(async () => ({ default: await load() }));
  return (props: Props) => (
    <Suspense fallback={<PanelLoading />}>
      <Panel {...props} />
    </Suspense>
  );
}
