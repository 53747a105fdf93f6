import type { CSSProperties, ReactNode } from 'react';

export type StackedView = { key: string; content: ReactNode };

const paneStyle: CSSProperties = { position: 'absolute', inset: 0 };
const contentStyle: CSSProperties = { height: '100%', transition: 'none' };
const shownStyle: CSSProperties = { visibility: 'visible', opacity: 1 };
const hiddenStyle: CSSProperties = { visibility: 'hidden', opacity: 0 };

/**
 * Shows one view and keeps the others mounted, with their scroll positions and inputs. Each has an element
 * around it that is never hidden: screen readers look there for a place when the content is, and would
 * otherwise miss that the next view has taken the focus.
 */
export function StackedViewSystem({
  focusedViewKey,
  views,
  style,
}: {
  focusedViewKey: string | undefined;
  views: readonly StackedView[];
  style?: CSSProperties;
}) {
  return views.map(({ key, content }) => {
    const isShown = key === focusedViewKey;
    return (
      <div key={key} style={{ ...style, ...paneStyle, zIndex: isShown ? 1 : 0 }}>
        <div style={{ ...contentStyle, ...(isShown ? shownStyle : hiddenStyle) }}>{content}</div>
      </div>
    );
  });
}
