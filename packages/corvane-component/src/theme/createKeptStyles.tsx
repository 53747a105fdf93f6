import { createCache, extractStyle, StyleProvider } from '@ant-design/cssinjs';
import { jsonParse } from 'corvane-spec';
import type { ReactNode } from 'react';

const storageKey = 'antd-styles';

/**
 * antd computes the style sheet of each component when the component first appears: 50 ms of every
 * start. The component that this returns keeps the sheets of the first start for all later ones of
 * the same `build`, as they are when `started` resolves. They hold no colours, which stand in
 * variables, so they serve every theme.
 */
export function createKeptStyles(build: string, started: Promise<void>) {
  const cache = createCache();
  const kept = readKeptStyles(build);
  if (kept) {
    const element = document.createElement('style');
    // What antd adds later belongs behind it, and our own styles behind both.
    element.dataset.rcOrder = 'prependQueue';
    element.dataset.rcPriority = '-999';
    element.textContent = kept;
    document.head.prepend(element);
  } else {
    void started.then(() => {
      const styles = extractStyle(cache, { plain: true, types: 'style' });
      try {
        localStorage.setItem(storageKey, JSON.stringify([build, styles]));
      } catch {
        // Without storage, every start is as slow as the first one.
      }
    });
  }
  return function KeptStyles({ children }: { children: ReactNode }) {
    return <StyleProvider cache={cache}>{children}</StyleProvider>;
  };
}

function readKeptStyles(build: string): string | undefined {
  try {
    const stored = jsonParse(localStorage.getItem(storageKey) ?? '');
    if (stored.isErr() || !Array.isArray(stored.value)) return undefined;
    const [keptBuild, styles] = stored.value;
    return keptBuild === build && typeof styles === 'string' ? styles : undefined;
  } catch {
    return undefined;
  }
}
