import { startTestSdk, unwrap } from 'corvane-testing/node';
import { dayjs } from 'corvane-utils';
import 'dayjs/locale/fr.js';
import { createInstance } from 'i18next';
import { expect, it, onTestFinished } from 'vitest';
import fr from '#web/translations/fr_FR.json' with { type: 'json' };
import { getLabelOptions } from './loadQuoteSettings.ts';

it('writes the time of a quoted mail in the language of the header', async () => {
  await using test = await startTestSdk();
  const i18n = createInstance({
    lng: 'fr_FR',
    keySeparator: false,
    nsSeparator: false,
    resources: { fr_FR: { translation: fr } },
  });
  await i18n.init();
  dayjs.locale('fr');
  onTestFinished(() => void dayjs.locale('en'));

  const time = Date.parse('2025-03-04T14:30:00Z');
  const format = () => getLabelOptions(test.sdk, i18n.t).formatTime(time);
  expect(format()).toMatch(/^mardi 4 mars 2025 à \d\d:30$/);
  unwrap(await test.sdk.settingsSDK.updateSendAndReceiveSettings({ subjectPrefixEnglish: true }));
  expect(format()).toMatch(/^Tuesday, March 4, 2025 at \d\d:30$/);
});
