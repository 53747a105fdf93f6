/*
 * Clicks through the groups and entries of the settings in two rounds, so that the first visit to
 * a page can be compared with a later one. The clicks are timed inside the page, and each round
 * gives a median and a slowest switch, both with a limit of 100 ms. Both rounds run in the same
 * client, since a new one would make each visit a first one.
 */
import { openSettings, settingsEntries, settingsGroups } from '../tests/e2e/support/settings.ts';
import { duration, type Figure } from './support/figure.ts';
import { median } from './support/median.ts';
import { withDesktop } from './support/withDesktop.ts';

export const name = 'Settings';

/** Runs in the page: from the click to the end of the first frame with the page or its skeleton. */
function timeSwitch(item: HTMLElement): Promise<number> {
  const findPage = () => document.querySelector('[data-settings-page]')?.closest('section');
  // Pages are told apart by their section element. The click must bring in another one: while the
  // old one stays, the check goes on frame after frame.
  const previous = findPage();
  const start = performance.now();
  item.click();
  return new Promise((resolve) => {
    requestAnimationFrame(function check() {
      const shown = findPage();
      if (shown && shown !== previous) setTimeout(() => resolve(performance.now() - start));
      else requestAnimationFrame(check);
    });
  });
}

const settleMs = 3000;

export function run(): Promise<Figure[]> {
  return withDesktop(({ inClient }) =>
    inClient(async (page) => {
      await openSettings(page);
      const figures: Figure[] = [];
      for (const visit of ['the first time', 'again']) {
        const times: { entry: string; ms: number }[] = [];
        // Backwards, so that the first switch leaves the page that is open.
        for (const group of (await settingsGroups(page).all()).reverse()) {
          const groupMs = await group.evaluate(timeSwitch);
          for (const [index, item] of (await settingsEntries(page).all()).entries()) {
            // The click on the group has already opened its first entry. Another click there would
            // switch nothing, so the group's time is taken.
            const ms = index === 0 ? groupMs : await item.evaluate(timeSwitch);
            times.push({ entry: await item.innerText(), ms });
            await page.waitForTimeout(400);
          }
        }
        // Has no initial value, so it throws if no entry was found.
        const slowest = times.reduce((worst, one) => (one.ms > worst.ms ? one : worst));
        figures.push(
          duration(
            `switch to a page, ${visit} (median of ${times.length})`,
            median(times.map(({ ms }) => ms)),
            100,
          ),
          duration(`switch to a page, ${visit} (slowest: ${slowest.entry})`, slowest.ms, 100),
        );
      }
      return figures;
    }, settleMs),
  );
}
