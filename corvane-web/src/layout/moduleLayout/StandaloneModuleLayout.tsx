/*
 * Draws a full-size div that clips its content, with a background and rounded corners unless the
 * mode is v1.
 */
import type { ComponentProps } from 'react';
import { useTheme } from 'styled-components';
import { useFeatureSet } from '#web/hooks/index.ts';

/** The container of a tab that shows one view without columns. */
export function StandaloneModuleLayout({ style, ...others }: ComponentProps<'div'>) {
  const { colorBackgroundLayout } = useTheme();
  const isFlat = useFeatureSet().moduleLayoutMode === 'v1';
  const look = isFlat ? {} : { backgroundColor: colorBackgroundLayout, borderRadius: 8 };
  // The caller's `style` comes last and can override the size and the look.
  return (
    <div
      {...others}
      style={{ width: '100%', height: '100%', overflow: 'hidden', ...look, ...style }}
    />
  );
}
