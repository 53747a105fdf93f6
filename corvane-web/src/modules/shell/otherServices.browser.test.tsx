import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';

const openTab = (name: string) => page.getByRole('tab', { name, exact: true }).click();
const expectText = (text: RegExp) => expect.element(page.getByText(text).first()).toBeVisible();

it.each(['otherTypes', 'nulls', 'oddRecords'] as const)(
  'works with a service that sends the same data with %s',
  async (how) => {
    const backend = await connectTestBackend({ accounts: [] });
    await backend.control.distort({ how });
    await backend.signInAgain(sampleEmail);
    await renderMainWindow({ backend });
    await page
      .getByText(/^Berth 3 closed/)
      .first()
      .click();
    await expectText(/No vessel may lie at berth 3/);
    await page.getByRole('button', { name: 'New mail', exact: true }).click();
    await expectText(/Head of Operations/);
    await openTab('Calendar');
    await expectText(/Operations stand-up/);
    await openTab('People');
    await page.getByText('All contacts').click();
    await expectText(/Anneke de Vries/);
    await page.getByRole('button', { name: 'Apps' }).click();
    await page.getByRole('menuitem', { name: /^Drive/ }).click();
    await expectText(/Berth plan\.csv/);
    await expectText(/GB used/);
  },
);
