import type { Page } from 'playwright-core';
import { atMost, duration, type Figure } from '../support/figure.ts';
import { median } from '../support/median.ts';

const rounds = 9;
/** How long the pointer is on a button before it is pressed. */
const aimingMs = 200;

/** Runs in the page: from the click to the end of the first frame that has a caret in the prompt. */
function timeClickToCaret(button: HTMLElement): Promise<number> {
  const start = performance.now();
  button.click();
  return new Promise((resolve) => {
    requestAnimationFrame(function check() {
      const caret = document.querySelector('[data-testid="template-input"] [data-ostrand-caret]');
      const isReady = caret && document.activeElement?.hasAttribute('data-ostrand-input');
      if (isReady) setTimeout(() => resolve(performance.now() - start));
      else requestAnimationFrame(check);
    });
  });
}

const countScripts = (page: Page) =>
  page.evaluate(
    () =>
      performance
        .getEntriesByType('resource')
        .filter(({ name }) => /\/(?:ComposeAssistant|AiPowerEditPanel|answerView)-/.test(name))
        .length,
  );

/** Opens the assistant in a new mail, again and again. */
export async function measureOpenPanel(page: Page): Promise<Figure[]> {
  await page.waitForTimeout(3000);
  await page.getByRole('button', { name: 'New mail', exact: true }).first().click();
  const compose = page.getByRole('region', { name: 'New mail', exact: true });
  const button = compose.getByRole('button', { name: 'Assistant', exact: true });
  await button.waitFor();
  // A user looks for the button. By then, what is prefetched has been.
  await page.waitForTimeout(2000);
  const early = await countScripts(page);
  await button.hover();
  await page.waitForTimeout(aimingMs);
  const first = await button.evaluate(timeClickToCaret);
  if ((await countScripts(page)) === 0) throw new Error('The scripts have other names now.');
  const later: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    await page.keyboard.press('Escape');
    await compose
      .getByRole('textbox', { name: 'Message body' })
      .and(page.locator(':focus'))
      .waitFor();
    later.push(await button.evaluate(timeClickToCaret));
  }
  return [
    {
      figure: 'scripts of the panel that load before it is used',
      value: String(early),
      aim: atMost(early, 0, 'scripts'),
    },
    duration('click on "Assistant" to a caret in the prompt, the first time', first, 150),
    duration('the same later (median)', median(later), 60),
  ];
}
