import { chmod, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { setUpTestDesktop, signIn } from './support/desktop.ts';
import { reloadPage } from './support/mainWindow.ts';

const desktop = setUpTestDesktop();

async function choose(homePage: Page, entry: string): Promise<void> {
  await homePage.getByRole('button', { name: 'Menu' }).click();
  await homePage.getByRole('menuitem', { name: entry }).click();
}

it('applies the chosen language everywhere at once, and after its cache was cleared', async () => {
  const program = join(desktop.home, 'answer');
  await writeFile(program, '#!/bin/sh\necho 0');
  await chmod(program, 0o755);
  const application = desktop.start({ environment: { HOST_DIALOG_PROGRAM: program } });
  const homePage = await signIn(application);
  await homePage.getByText('August figures').waitFor();

  await choose(homePage, 'Preferences');
  const preferences = await application.page('preferenceWindow');
  await preferences.getByRole('radio', { name: 'Français' }).click();
  await homePage.locator('html[lang=fr-FR]').waitFor();
  await preferences.getByText('Langue').first().waitFor();
  await reloadPage(homePage);
  await homePage.locator('html[lang=fr-FR]').waitFor();

  const ended = homePage.waitForEvent('close');
  await choose(homePage, 'Vider le cache…');
  await ended;
  const nextHomePage = await application.page('index');
  await nextHomePage.getByText('August figures').waitFor();
  expect(await nextHomePage.evaluate(() => document.documentElement.lang)).toBe('fr-FR');
  await nextHomePage.getByRole('button', { name: 'Fermer', exact: true }).click();
  await application.exited;
});
