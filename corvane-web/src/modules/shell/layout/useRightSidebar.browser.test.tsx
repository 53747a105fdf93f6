import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { useRightSidebar } from './useRightSidebar.tsx';

function Broken(): never {
  throw new Error('This view has no code.');
}

function View() {
  const { open, sidebarHolder } = useRightSidebar();
  return (
    <>
      <textarea aria-label="Text" />
      <button type="button" onClick={() => open({ content: <Broken /> })}>
        Open
      </button>
      {sidebarHolder}
    </>
  );
}

it('leaves the rest of the window alone when its content fails', async () => {
  await renderFeature(<View />);
  await page.getByRole('textbox').fill('Dear Mei');
  await page.getByRole('button', { name: 'Open' }).click();
  await expect.element(page.getByText('Loading failed')).toBeVisible();
  await expect.element(page.getByRole('textbox')).toHaveValue('Dear Mei');
});
