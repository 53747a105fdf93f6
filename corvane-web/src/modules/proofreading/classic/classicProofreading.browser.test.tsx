/*
 * Types a text with mistakes into the classic editor of a compose page, in a real browser, and
 * follows two ways to proofread it. Marks first appear by themselves, and one correction is
 * accepted with the mouse; then the spelling check is started from the Insert menu. At the end,
 * the mail must hold the accepted correction and none of the markup.
 */
import { mouse, pointIn } from 'corvane-testing/device';
import { renderFeature } from 'corvane-testing/feature';
import { createRef } from 'react';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { CompactComposePage, type CompactComposePageHandle } from '#web/modules/compose/index.ts';
import { ContributionsContext } from '#web/service/contributions/index.ts';
import { proofreadingContributions } from '../index.ts';

it('marks mistakes in the classic editor, and puts only accepted corrections into the mail', async () => {
  await page.viewport(1280, 720);
  const feature = await renderFeature(<div />, {
    features: {
      enableEditorProofreading: true,
      editorSelectionResolved: true,
      editorV2: { enable: false, toggle: () => expect.unreachable() },
    },
  });
  const composer = feature.sdk.mailSDK.createComposeNewMailRM({ to: [], subject: 'Berth 12' });
  const pageRef = createRef<CompactComposePageHandle>();
  feature.rerender(
    <ContributionsContext value={proofreadingContributions}>
      <div style={{ width: 1000, height: 600 }}>
        <CompactComposePage ref={pageRef} composer={composer} onClose={() => undefined} />
      </div>
    </ContributionsContext>,
  );
  const frame = page.getByTitle('Message body');
  await expect.element(frame).toBeVisible();
  const iframe = frame.element() as HTMLIFrameElement;
  const doc = iframe.contentDocument as Document;
  const inPage = (element: Element | null) => {
    // The mouse needs coordinates of the outer page, but elements in the frame count from its
    // corner. A point at 20, 30 in a frame at 100, 200 becomes 120, 230.
    const { left, top } = iframe.getBoundingClientRect();
    const { x, y } = pointIn(element);
    return { x: left + x, y: top + y };
  };
  const readText = () => doc.body.textContent.replaceAll('\u00a0', ' ');
  const marks = () => doc.querySelectorAll('.e_smart_correct_item');

  await mouse.click(inPage(doc.body.firstElementChild));
  await userEvent.keyboard('We was late. She don’t mind on monday, see https://x.example/cant');
  // The prose has three mistakes (was, don’t, monday), so a further mark on cant in the link would
  // fail the test.
  await expect.poll(() => marks().length).toBe(3);
  await mouse.move(inPage(marks()[0] ?? null), { button: 'none' });
  // The option is looked up in the outer document, not in the frame, so its point needs no shift
  // by inPage.
  const option = () => document.querySelector('[_clk=accept_correct]');
  await vi.waitFor(() => expect(option()?.textContent).toBe('were'));
  await mouse.click(pointIn(option()));
  const corrected = 'We were late. She don’t mind on monday, see https://x.example/cant';
  // The page can still grow while the user clicks, and the text then stands on another line.
  expect(readText()).toContain(corrected);

  await page.getByRole('button', { name: 'Insert', exact: true }).click();
  await page.getByRole('button', { name: 'Check spelling' }).click();
  await expect.poll(() => doc.querySelector('.e_spellcheck_typo')?.textContent).toBe('monday');
  await mouse.click(inPage(doc.querySelector('.e_spellcheck_typo')));
  await expect.element(page.getByText('Ignore all')).toBeVisible();
  // The content below comes from the composer, so the page must first pass on what the editor
  // holds.
  await pageRef.current?.syncEditorContent();
  const { content } = composer.value.mailData.body;
  expect(content.replaceAll('&nbsp;', ' ')).toContain(corrected);
  // Both ways have put marks into the frame by now, and their class names and attributes must not
  // get into the mail.
  expect(content).not.toMatch(/e_spell|e_smart|data-editing/);
});
