import type { KeyboardEvent } from 'react';

export const findControls = (container: Element) =>
  [...container.querySelectorAll<HTMLElement>('button:enabled, input:enabled')].filter((control) =>
    control.checkVisibility(),
  );

/** Moves the focus through a panel's buttons with the arrow keys, wrapping at both ends. */
export function moveFocusInPanel(event: KeyboardEvent<HTMLElement>): void {
  const { target, currentTarget } = event;
  if (!(target instanceof HTMLButtonElement) || target.form) return;
  const columns = Number(target.closest<HTMLElement>('[data-columns]')?.dataset.columns ?? 0);
  const steps: Record<string, number> = columns
    ? { ArrowUp: -columns, ArrowDown: columns, ArrowLeft: -1, ArrowRight: 1 }
    : { ArrowUp: -1, ArrowDown: 1 };
  const step = steps[event.key];
  if (!step) return;
  event.preventDefault();
  const controls = findControls(currentTarget);
  const next = controls.indexOf(target) + step;
  controls.at(next < controls.length ? Math.max(next, -1) : 0)?.focus();
}
