import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { useTabQuestions } from './useTabQuestions.tsx';

it('asks what waits in a tab as soon as that closes, and no longer offers to show it', async () => {
  let questions: ReturnType<typeof useTabQuestions> | undefined;
  function Tab() {
    questions = useTabQuestions();
    return <div role="tabpanel">{questions.ctxHolder}</div>;
  }
  const field = <input aria-label="Search" />;
  const { rerender } = await renderFeature(
    <>
      {field}
      <Tab />
    </>,
  );
  await page.getByRole('textbox', { name: 'Search' }).click();
  const answer = questions?.ask({ title: 'Delete “Berth 12”?', content: '' }, 'Delete');
  const toast = page.getByText(/^Delete: waiting for your answer/);
  await expect.element(toast).toBeVisible();
  rerender(field);
  await expect.element(toast).not.toBeInTheDocument();
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).click();
  expect(await answer).toMatchObject({ isConfirmed: true });
});
