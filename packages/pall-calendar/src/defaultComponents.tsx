import type { ReactNode } from 'react';
import type { DateHeaderProps, HeaderProps } from './types.ts';

export function NoopWrapper({ children }: { children: ReactNode }) {
  return children;
}

export function Header({ label }: Pick<HeaderProps, 'label'>) {
  return <span>{label}</span>;
}

/** A day's label, as a link if the day can be opened in another view. */
export function DateHeader({
  label,
  name,
  drilldownView,
  onDrillDown,
}: Pick<DateHeaderProps, 'label' | 'drilldownView' | 'onDrillDown'> & {
  /** What screen readers say, if not the label. */
  name?: string;
}) {
  if (!drilldownView) return <span>{label}</span>;
  return (
    // biome-ignore lint/a11y/useValidAnchor: it navigates within the calendar, which has no URLs.
    <a href="#" aria-label={name} className="vsg-drilldown" draggable={false} onClick={onDrillDown}>
      {label}
    </a>
  );
}
