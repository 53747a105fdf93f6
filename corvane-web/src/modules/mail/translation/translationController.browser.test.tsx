/*
 * Tests the translation controller together with its bar, body and subject, in a small component
 * instead of the full mail view. `Mail` joins the parts as a real view would, and `view` puts them
 * inside the subject provider, without which no subject could be published. Most tests arm a fault
 * or a feature, press Translate and then read the bar, the frames or the heading.
 */
import { sampleEmail as email } from 'corvane-testing/browser';
import { renderFeature } from 'corvane-testing/feature';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installTelemetry, type Telemetry } from '#web/service/tracking/index.ts';
import { bodyText, button } from '../reading/testing/renderMail.tsx';
import {
  MailSubjectTranslationProvider,
  TranslatableMailBody,
  TranslationController,
  useMailDetailTranslateController,
  useMailSubjectTranslation,
} from './index.ts';

const lines = [
  'Guten Tag,',
  'das Schiff ist wegen des Sturms verspätet und wird erst am Donnerstag anlegen.',
  'Ladung',
  'Mit freundlichen Grüßen',
];
/**
 * The paragraphs are left open, as the HTML parser closes each one at the next `<p>`. The colour
 * on `body` lets a test check that the attributes of the body element survive translation.
 */
const german = {
  mailId: '1',
  isHtml: true,
  body: `<body bgcolor="#102030"><p>${lines.join('<p>')}`,
};

/**
 * The heading stays empty while no translated subject is published, so its text shows the state of
 * the subject run.
 */
function Mail(mail: typeof german) {
  const controller = useMailDetailTranslateController(mail);
  return (
    <>
      <h1>{useMailSubjectTranslation().translatedSubject}</h1>
      <TranslationController controller={controller} />
      <TranslatableMailBody controller={controller} body={mail.body} isHtml={mail.isHtml} />
    </>
  );
}

const view = (mail = german) => (
  <MailSubjectTranslationProvider sourceSubject="Neue Ankunftszeit der MS Alster">
    <Mail {...mail} />
  </MailSubjectTranslationProvider>
);

const expectBody = () => expect.poll(() => bodyText());
const frameBody = () => document.querySelector('iframe')?.contentDocument?.body;
const subject = () => document.querySelector('h1')?.textContent;

it('shows segments as they arrive, and nothing of them under the next mail', async () => {
  const { backend, rerender } = await renderFeature(view());
  // The stalled stream sends some segments and then stays open, which holds the view in the middle
  // of a run.
  await backend.control.failNextTranslation({ email, fault: 'stall' });
  await button('Translate').click();
  // The beginning is already English and the last line still German, so segments are shown before
  // the run ends.
  await expectBody().toMatch(/^Hello,the ship.*Mit freundlichen Grüßen$/);
  await expect.element(page.getByText('Translating…')).toBeVisible();
  await expect.poll(subject).toBe('New arrival time of the MS Alster');
  expect(frameBody()?.getAttribute('bgcolor')).toBe('#102030');

  // The source subject stays the same here, so the provider's comparison of subjects cannot clear
  // the heading; the old run has to be ended.
  rerender(view({ ...german, mailId: '2', body: '<p>Guten Tag,' }));
  // Read once without polling, so old text that vanished a moment later would still fail the test.
  expect(bodyText()).toBe('Guten Tag,');
  await expect.poll(subject).toBe('');
  // The choices belong to one mail, so the bar that was open for the first is closed for the
  // second.
  expect(page.getByRole('region', { name: 'Translation' }).query()).toBeNull();
});

// Each fault must lead to its own message. The `rpc:` prefix on the last one shows that it was
// refused over HTTP, before any stream began.
it.each([
  ['hangUp', /^The translation was interrupted\. Check your connection and try again\.$/],
  ['incomplete', /^Parts of this mail.*translator\.busy/],
  ['gatewayError', /^You have used up.*translator\.quotaExceeded/],
  ['forbidden', /rpc:translator\.forbidden/],
] as const)('explains the failure %s', async (fault, text) => {
  const { backend } = await renderFeature(view());
  await backend.control.failNextTranslation({ email, fault });
  await button('Translate').click();
  await expect.poll(() => page.getByRole('alert').query()?.textContent).toMatch(text);
});

it('shows both bodies side by side, and follows a change of language', async () => {
  await renderFeature(view());
  await button('Translate').click();
  await page.getByText('Side by side').click();
  await page.getByRole('combobox', { name: 'Target language' }).click();
  await page.getByRole('option', { name: 'Français' }).click();
  // Reads all frames in document order: the source comes first and the translation second. The
  // source lines are joined without a separator because the paragraphs have no white space between
  // them.
  const texts = () =>
    [...document.querySelectorAll('iframe')].map(
      (frame) => frame.contentDocument?.body.textContent,
    );
  await expect
    .poll(texts)
    .toEqual([lines.join(''), expect.stringMatching(/^Bonjour,.*Cordialement$/)]);
});

it.each([
  ['plain text', { ...german, isHtml: false, body: lines.join('\n\n') }, true],
  ['HTML with the older translator', german, false],
])('translates %s', async (_name, mail, enableAiMailTranslation) => {
  const { backend } = await renderFeature(view(mail), { features: { enableAiMailTranslation } });
  await button('Translate').click();
  // The `s` flag lets the dot match the line breaks of the plain text body.
  await expectBody().toMatch(/^Hello,.*Kind regards$/s);
  const requests = await backend.control.countRequests({});
  // The older translator is called once when the AI feature is off and not at all when it is on; a
  // missing count is read as zero.
  expect(requests.TranslatorTranslate ?? 0).toBe(enableAiMailTranslation ? 0 : 1);
});

it('sends nothing when the user declines the use of AI', async () => {
  const confirmBeforeAi = vi.fn(async () => ({ isConfirmed: false }));
  await renderFeature(view(), { features: { confirmBeforeAi } });
  await button('Translate').click();
  // The question was asked and answered, so the checks below do not pass merely because the dialog
  // is still pending.
  expect(confirmBeforeAi).toHaveResolved();
  // No segment marks in the frame and a Translate button still on offer show that no run started.
  expect(frameBody()?.querySelector('[data-translate-segment]')).toBeNull();
  expect(button('Translate').query()).not.toBeNull();
});

it('opens the survey for a poor translation until it is submitted', async () => {
  const openSurvey = vi.fn<Telemetry['openSurvey']>();
  const ignore = () => undefined;
  // The remaining telemetry methods do nothing, so only `openSurvey` is observed.
  const others = {
    record: ignore,
    setCustomDimension: ignore,
    updateUserId: ignore,
    logCustom: ignore,
    logApi: ignore,
    setConfig: ignore,
    reportOperation: ignore,
  };
  onTestFinished(installTelemetry({ ...others, openSurvey }));
  await renderFeature(view());
  await button('Translate').click();
  await button('Poor translation').click();
  // The survey was not submitted after the first press, so the second press opens it again.
  await button('Poor translation').click();
  openSurvey.mock.lastCall?.[0].onSubmit?.();
  await button('Poor translation').click();
  // The third press follows the submission and must not open the survey, so the count stays at 2.
  expect(openSurvey).toHaveBeenCalledTimes(2);
});
