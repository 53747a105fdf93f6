/*
 * Browser tests for three separate helpers of the compose window: the MIME id lookup, the editor
 * selection and the template menus. Each test renders a small page around one of them and checks
 * the visible text or the calls that reach the callbacks.
 */
import { sampleEmail } from 'corvane-testing/browser';
import { renderFeature } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { TemplateEntrance } from '../templates/TemplateEntrance.tsx';
import { useEditorSelection } from './useEditorSelection.ts';
import { useStableMimeId } from './useStableMimeId.ts';

it("never shows one mail's MIME id for another", async () => {
  const MimeId = ({ mailId }: { mailId: string }) => (
    <output>{useStableMimeId({ mailId }) ? 'known' : 'unknown'}</output>
  );
  // Starts empty to get hold of the backend, which has to receive the mail before its id can be
  // looked up.
  const { backend, rerender } = await renderFeature(null);
  const mail = { email: sampleEmail, from: { email: 'ann@hollin.example' }, subject: 'Tide' };
  rerender(<MimeId mailId={await backend.control.receiveMail(mail)} />);
  await expect.element(page.getByText('known', { exact: true })).toBeVisible();
  rerender(<MimeId mailId="no-such-mail" />);
  // Checked at once instead of waited for, since a retrying check would also pass if the earlier
  // mail's id had been shown for a moment.
  expect(page.getByText('unknown').query()).not.toBeNull();
});

it('reports a selection only inside the editor', async () => {
  // Stands outside the component to stay the same function across renders. The hook's effect
  // depends on it and would otherwise subscribe anew after each render.
  const getRoot = () => document.getElementById('editor') ?? undefined;
  const Page = () => (
    <>
      <p id="editor">inside</p>
      <p>outside</p>
      <output>Selected: {useEditorSelection(getRoot)?.toString() ?? 'nothing'}</output>
    </>
  );
  await renderFeature(<Page />);
  // The outside text comes second, so that an earlier selection has to be cleared.
  for (const [text, expected] of [
    ['inside', 'inside'],
    ['outside', 'nothing'],
  ] as const) {
    getSelection()?.selectAllChildren(page.getByText(text, { exact: true }).element());
    await expect.element(page.getByText(`Selected: ${expected}`)).toBeVisible();
  }
});

it('offers recent templates, and no public one to a user who may not save it', async () => {
  const [onShow, onInsertTemplate] = [vi.fn(), vi.fn()];
  await renderFeature(
    <TemplateEntrance
      onShow={onShow}
      onInsertTemplate={onInsertTemplate}
      recentUsedTemplates={[{ id: '7', name: 'Berth request' }]}
      enableCreatePublicTemplate
      disableSaveAsPublicTemplate
    />,
    { features: { enablePublicTemplateEntrance: true } },
  );
  await page.getByRole('button', { name: 'Templates' }).click();
  await page.getByRole('menuitem', { name: 'Berth request' }).click();
  expect(onInsertTemplate).toHaveBeenCalledExactlyOnceWith('7');

  await page.getByRole('button', { name: 'Save as template' }).click();
  // The public entry stays visible for this user but can't be chosen, while the personal one still
  // works.
  await expect.element(page.getByRole('menuitem', { name: /public/ })).toBeDisabled();
  await page.getByRole('menuitem', { name: /personal/ }).click();
  expect(onShow).toHaveBeenCalledExactlyOnceWith({ initialContentType: 'editPersonal' });
});
