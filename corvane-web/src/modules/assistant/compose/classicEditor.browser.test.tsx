import { sampleEmail } from 'corvane-testing/browser';
import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { CompactComposePage } from '#web/modules/compose/index.ts';
import { ContributionsContext } from '#web/service/contributions/index.ts';
import { assistantContributions } from '../index.ts';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const frame = () => page.getByTitle('Message body');
const getBody = () => (frame().element() as HTMLIFrameElement).contentDocument?.body;

it('rewrites a selection in the classic editor', async () => {
  const toggle = () => expect.unreachable();
  const feature = await renderFeature(<div />, {
    features: {
      enableAiWriting: true,
      editorV2: { enable: false, toggle },
    },
  });
  const composer = feature.sdk.mailSDK.createComposeNewMailRM({
    to: [],
    body: { content: '<div>Dear Jonas,</div><div>see plan pls.</div>', contentType: 'html' },
  });
  feature.rerender(
    <ContributionsContext value={assistantContributions}>
      <div style={{ width: 1000, height: 680 }}>
        <CompactComposePage composer={composer} onClose={() => undefined} />
      </div>
    </ContributionsContext>,
  );
  await expect.element(button('Assistant')).toBeVisible();
  const line = getBody()?.querySelectorAll('div')[1] as HTMLElement;
  line.ownerDocument.getSelection()?.selectAllChildren(line);
  await button('Assistant').click();
  await feature.backend.control.planAnswer({
    email: sampleEmail,
    pauseMs: 0,
    content: 'Please see the plan.',
  });
  const prompt = page.getByRole('textbox', { name: 'What should the assistant write?' });
  await expect.element(prompt).toHaveFocus();
  const panel = page.getByRole('region', { name: 'Assistant' });
  expect(panel.element().getBoundingClientRect().top).toBeGreaterThan(
    frame().element().getBoundingClientRect().top + line.getBoundingClientRect().bottom,
  );
  await button('Rewrite the selection').click();
  await page.getByRole('menuitem', { name: 'Polish', exact: true }).click();
  await expect.element(panel).toMatchTextContent('Please see the plan.');
  await button('Replace').click();
  await expect.element(frame()).toHaveFocus();
  expect(getBody()?.textContent.trim()).toBe('Dear Jonas,Please see the plan.');
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(getBody()?.textContent).toBe('Dear Jonas,see plan pls.');

  // A part of a line stays in it.
  const text = getBody()?.querySelectorAll('div')[1]?.firstChild as Text;
  text.ownerDocument.getSelection()?.setBaseAndExtent(text, 4, text, 8);
  await button('Assistant').click();
  await feature.backend.control.planAnswer({ email: sampleEmail, content: 'the **plan**' });
  await button('Rewrite the selection').click();
  await page.getByRole('menuitem', { name: 'Polish', exact: true }).click();
  await expect.element(panel).toMatchTextContent('the plan');
  await button('Replace').click();
  const lines = () => [...(getBody()?.children ?? [])].map(({ textContent }) => textContent);
  await expect
    .poll(lines)
    .toEqual(['Dear Jonas,', expect.stringMatching(/^see\sthe plan\spls\.$/)]);
});
