import { Activity, type ReactNode, Suspense, useState } from 'react';
import { createPortal } from 'react-dom';
import type { Composer } from '../tabs/composeWindows.ts';
import { ComposeLayout } from './ComposeLayout.tsx';
import { useComposePage } from './useComposePage.ts';

/**
 * Renders a new mail outside the document and without effects. That compiles the page's code and
 * inserts its styles, which would otherwise make the first mail twice as slow as the next.
 * It stays mounted, since antd removes the styles that no component uses.
 */
export function WarmUpPage({
  composers,
  children,
}: {
  composers: readonly Composer[];
  children: ReactNode;
}) {
  const [container] = useState(() => document.createElement('div'));
  return createPortal(
    <Activity mode="hidden">
      {composers.map((composer) => (
        <BlankPage key={composer.composeId} composer={composer} />
      ))}
      <Suspense>{children}</Suspense>
    </Activity>,
    container,
  );
}

function BlankPage({ composer }: { composer: Composer }) {
  const page = useComposePage({
    composer,
    isCompact: false,
    onComposeFinish: () => undefined,
  });
  return <ComposeLayout page={page} isEditorV2 />;
}
