import type { CSSProperties, ReactNode } from 'react';

export type StackedView = { key: string; content: ReactNode };

const paneStyle: CSSProperties = { position: 'absolute', inset: 0, transition: 'none' };
const shownStyle: CSSProperties = { visibility: 'visible', opacity: 1, zIndex: 1 };
const hiddenStyle: CSSProperties = { visibility: 'hidden', opacity: 0, zIndex: 0 };

/** Shows one view and keeps the others mounted, with their scroll positions and inputs. */
export function StackedViewSystem({
  focusedViewKey,
  views,
  style,
}: {
  focusedViewKey: string | undefined;
  views: readonly StackedView[];
  style?: CSSProperties;
}) {
  return views.map(({ key, content }) => (
    <div
      key={key}
      style={{ ...style, ...paneStyle, ...(key === focusedViewKey ? shownStyle : hiddenStyle) }}
    >
      {content}
    </div>
  ));
}
