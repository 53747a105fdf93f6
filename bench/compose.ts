import type { Page } from 'playwright-core';
import { measureFields } from './compose/fields.ts';
import { measureOpening } from './compose/opening.ts';
import type { Figure } from './support/figure.ts';
import { type BenchDesktop, withDesktop } from './support/withDesktop.ts';

export const name = 'Writing mail';

/** Each starts and ends in the mail tab. Opening comes first, since it measures a first time. */
const measurements: ((page: Page, desktop: BenchDesktop) => Promise<Figure[]>)[] = [
  measureOpening,
  measureFields,
];

export function run(): Promise<Figure[]> {
  return withDesktop((desktop) =>
    desktop.inClient(async (page) => {
      const figures: Figure[] = [];
      for (const measure of measurements) figures.push(...(await measure(page, desktop)));
      return figures;
    }),
  );
}
