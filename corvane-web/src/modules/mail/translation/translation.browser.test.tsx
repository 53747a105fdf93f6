/*
 * Exercises translation through the whole mail view against a controllable backend: the round trip
 * with the cache, interrupted runs, a refusal and the cleaning of returned markup. Each test opens
 * the same German mail, and faults are armed before Translate is pressed. Body checks poll,
 * because segments arrive one after another.
 */
import { sampleEmail as email } from 'corvane-testing/browser';
import type { RenderFeatureOptions } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { bodyText, button, renderMail } from '../reading/testing/renderMail.tsx';
import { bothBodyViews } from '../testing/bothBodyViews.ts';

const streamPath = '/rpc/v2/sse/translator/mail/translate';
const renderGermanMail = (options?: RenderFeatureOptions) =>
  renderMail({ sample: 'Neue Ankunftszeit', folderId: '2' }, options);
const expectBody = () => expect.poll(() => bodyText());

it.each(bothBodyViews)(
  'in the $view view, offers to translate a foreign mail, restores it, and replays the translation from the cache',
  async ({ options }) => {
    const { countRequests } = await renderGermanMail(options);
    await button('Translate').click();
    await expect.element(button('Show original')).toBeVisible();
    await expectBody().not.toMatch(/Guten Tag|freundlichen/);
    await expect.element(page.getByRole('heading', { name: /New arrival time/ })).toBeVisible();

    // Turning the translation off must bring back the source text, not merely hide the bar.
    await button('Show original').click();
    await expectBody().toContain('Guten Tag');
    await button('Translate').click();
    await expectBody().not.toMatch(/Guten Tag|freundlichen/);
    // Two presses but one request: the second translation came from the cache.
    expect(await countRequests(streamPath)).toBe(1);
  },
);

// The three faults end the stream in different ways, but all must leave a partial translation and
// offer Retry.
it.each(['hangUp', 'brokenFrame', 'incomplete'] as const)(
  'keeps what arrived before %s, and requests the rest on Retry',
  async (fault) => {
    const { backend } = await renderGermanMail();
    await backend.control.failNextTranslation({ email, fault });
    await button('Translate').click();
    await expect.element(button('Retry')).toBeVisible();
    // The greeting is translated while the closing is still German, which proves that the run
    // stopped midway and that its first part was kept.
    await expectBody().not.toContain('Guten Tag');
    expect(bodyText()).toContain('Mit freundlichen Grüßen');

    await button('Retry').click();
    await expectBody().not.toMatch(/Guten Tag|freundlichen/);
  },
);

it('shows a refusal and leaves the original', async () => {
  const { backend } = await renderGermanMail();
  await backend.control.failNextTranslation({ email, fault: 'forbidden' });
  await button('Translate').click();
  await expect.element(page.getByText(/switched off for your account/)).toBeVisible();
  // No segment arrived, so the status stays undefined and the source body remains.
  expect(bodyText()).toContain('Guten Tag');
});

it('sanitises translated segments', async () => {
  const { backend } = await renderGermanMail();
  await backend.control.failNextTranslation({ email, fault: 'hostileMarkup' });
  await button('Translate').click();
  await expect.element(button('Show original')).toBeVisible();
  const body = document.querySelector('iframe')?.contentDocument?.body;
  // The image must be present, or the next check would also pass on a body that never received the
  // translation.
  expect(body?.querySelector('img[src="x"]')).not.toBeNull();
  expect(body?.querySelector('script, style, [onerror]')).toBeNull();
});
