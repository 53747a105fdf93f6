/*
 * Checks that the older kit starts in the page's language, follows later changes and ends on the
 * latest one.
 */
import i18next from 'i18next';
import { expect, test } from 'vitest';
import { ravelinI18next } from 'webmail-ravelin';
import { initMessageCatalogues } from './initMessageCatalogues.ts';
import { loadWidgetKitTexts } from './loadWidgetKitTexts.ts';

test('the older widget kit changes its language with the page', async () => {
  initMessageCatalogues({ language: 'fr_FR', resources: { en: { translation: {} } } });
  await loadWidgetKitTexts();
  const closeLabel = () => ravelinI18next.getMessage('misctext.close');
  expect(closeLabel()).toBe('Fermer');
  // The first one takes longer, as its texts have to load.
  await Promise.all([i18next.changeLanguage('ja_JP'), i18next.changeLanguage('en')]);
  expect(closeLabel()).toBe('Close');
  await i18next.changeLanguage('ja_JP');
  // The language listener doesn't make changeLanguage wait for the kit's texts, so the label is
  // polled.
  await expect.poll(closeLabel).toBe('閉じる');
});
