import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { writeTestPst } from 'pst-file-writer/testing';
import { expect, it } from 'vitest';
import { supportedLanguages } from '../../scripts/translations/catalogueSets.ts';
import { scriptFileDialogs, setUpTestDesktop } from './support/desktop.ts';
import { createFaultFinder } from './support/findTextFaults.ts';
import { until } from './support/startApplication.ts';
import { openEveryTab, walkThroughViews } from './support/walkThroughViews.ts';

/**
 * `LANGUAGES=all npm test -- tests/e2e/languages.test.ts` walks in all languages, or in those that it
 * names ("ja_JP,th_TH"). With SCREENSHOTS=FOLDER, each view is saved as a picture. VIEWPORT=853x480 is
 * what a window of 1280x720 has left when it is zoomed to 150 %.
 */
const { LANGUAGES = 'fr_FR,ru_RU,th_TH,ja_JP', SCREENSHOTS, VIEWPORT = '1000x700' } = process.env;
const [width = 0, height = 0] = VIEWPORT.split('x').map(Number);

/** English comes last: the names of a sheet's columns stay in the mail merge. */
const languages = supportedLanguages
  .filter(({ key }) => LANGUAGES === 'all' || LANGUAGES.split(',').includes(key))
  .toSorted((a, b) => Number(a.key === 'en') - Number(b.key === 'en'));

const desktop = setUpTestDesktop({ screenSize: '1280x720' });

const options = { retry: 0, timeout: 1_800_000 };

it('shows each text whole, apart from others and in the chosen language', options, async () => {
  const open = await writeTestPst(join(desktop.home, 'Harbour.pst'), {
    Letters: [{ subject: 'Tide table', textBody: 'High water at noon' }],
  });
  const environment = await scriptFileDialogs(desktop, { open });
  const { application, page } = await desktop.startSignedIn({ environment });
  await openEveryTab(page);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('menuitem', { name: 'Preferences' }).click();
  const preferences = await application.page('preferenceWindow');

  await page.setViewportSize({ width, height });

  const allFaults: string[] = [];
  for (const { key, name } of languages) {
    const radio = preferences.getByRole('radio', { name, exact: true });
    // The main window may cover this one, which then doesn't scroll.
    await radio.evaluate((element: HTMLInputElement) => element.click());
    await page.locator(`html[lang="${key.replace('_', '-')}"]`).waitFor();
    const findFaults = await createFaultFinder(page, key);
    const found = new Map<string, string>();
    let viewCount = 0;
    await walkThroughViews(page, key, async (view) => {
      viewCount++;
      if (SCREENSHOTS) {
        const folder = join(SCREENSHOTS, key);
        await mkdir(folder, { recursive: true });
        const fileName = `${String(viewCount).padStart(3, '0')} ${view.replace(/[/\n]/g, ' ')}.png`;
        await page.screenshot({ path: join(folder, fileName) });
      }
      // A panel whose content just arrived may still move to where it has room.
      let faults: string[] = [];
      const isFaultless = async () => {
        faults = await findFaults();
        return faults.every((fault) => found.has(fault));
      };
      await until('a view without faults', isFaultless, 2000).catch(() => undefined);
      for (const fault of faults) if (!found.has(fault)) found.set(fault, view);
    });
    expect(viewCount).toBeGreaterThan(70);
    const faults = [...found].map(([fault, view]) => `${key}, ${view}: ${fault}`);
    allFaults.push(...faults);
    // A run that is silent for long counts as hung.
    console.log([`${key}: ${faults.length} faults in ${viewCount} views`, ...faults].join('\n'));
  }
  expect(allFaults).toEqual([]);
});
