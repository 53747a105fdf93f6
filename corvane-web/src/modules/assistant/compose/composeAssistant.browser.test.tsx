import { sampleEmail } from 'corvane-testing/browser';
import { renderFeature } from 'corvane-testing/feature';
import { createRef } from 'react';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { FeatureSet } from '#web/hooks/index.ts';
import { CompactComposePage, type CompactComposePageHandle } from '#web/modules/compose/index.ts';
import { ContributionsContext } from '#web/service/contributions/index.ts';
import { assistantContributions } from '../index.ts';

const body = () => page.getByRole('textbox', { name: 'Message body' });
const button = (name: string) => page.getByRole('button', { name, exact: true });
const panel = () => page.getByRole('region', { name: 'Assistant' });
const prompt = () => page.getByRole('textbox', { name: 'What should the assistant write?' });
const menuItem = (name: string) => page.getByRole('menuitem', { name, exact: true });
const poll = <Value,>(read: () => Value) => expect.poll(read, { timeout: 10_000 });
const readBody = () => (body().element() as HTMLElement).innerText.replaceAll('\u00A0', ' ').trim();

async function startWriting(content = '', features: Partial<FeatureSet> = {}) {
  const feature = await renderFeature(<div />, { features: { enableAiWriting: true, ...features } });
  const composer = feature.sdk.mailSDK.createComposeNewMailRM({
    to: [],
    subject: 'Berth 12',
    ...(content && { body: { content, contentType: 'html' } }),
  });
  const pageRef = createRef<CompactComposePageHandle>();
  feature.rerender(
    <ContributionsContext value={assistantContributions}>
      <div style={{ width: 900, height: 640 }}>
        <CompactComposePage ref={pageRef} composer={composer} onClose={() => undefined} />
      </div>
    </ContributionsContext>,
  );
  await expect.element(button('Assistant')).toBeVisible();
  return {
    ...feature,
    composer,
    pageRef,
    plan: (plan: object) => feature.backend.control.planAnswer({ email: sampleEmail, ...plan }),
  };
}

it('writes a mail from a template, and inserts the answer that the user has chosen', async () => {
  const { plan } = await startWriting();
  await body().click();
  await button('Assistant').click();
  await expect.element(prompt()).toHaveFocus();

  await button('Templates').click();
  await menuItem('Thank-you').click();
  await expect.element(prompt()).toHaveFocus();
  await plan({ content: 'Thank you for **your help**.', pauseMs: 0 });
  await userEvent.keyboard('your help{Enter}');
  await expect.element(panel().getByText('Thank you for your help.')).toBeVisible();

  await plan({ content: 'Many thanks!', pauseMs: 0 });
  await button('Try again').click();
  await expect.element(panel().getByText('Many thanks!')).toBeVisible();
  await expect.element(page.getByTestId('ai-pagination-index')).toHaveTextContent('2/2');
  await button('left-arrow').click();
  await expect.element(panel().getByText('Thank you for your help.')).toBeVisible();
  const before = readBody();
  await button('Insert').click();
  await poll(readBody).toContain('Thank you for your help.');
  expect(body().element().querySelector('b, strong')?.textContent).toBe('your help');
  await expect.element(body()).toHaveFocus();
  await userEvent.keyboard('{Control>}z{/Control}');
  await poll(readBody).toBe(before);
});
