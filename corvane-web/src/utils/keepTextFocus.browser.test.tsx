import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';

it.each([
  { focused: 'Note', clicked: 'Reply', stays: true },
  { focused: 'Note', clicked: 'All day', stays: true },
  { focused: 'Mail list', clicked: 'Reply', stays: true },
  // Delete is meant for that mail, and not for its conversation.
  { focused: 'Mail list', clicked: 'Reply to Ann', stays: false },
])('a click on "$clicked" leaves the focus in "$focused": $stays', async (step) => {
  await renderFeature(
    <>
      <textarea aria-label="Note" />
      {/* biome-ignore lint/a11y/useSemanticElements: as the list of mails has it. */}
      <div role="grid" aria-label="Mail list" aria-activedescendant="row" tabIndex={0}>
        <div id="row">Row</div>
      </div>
      <button type="button">Reply</button>
      <div data-session-mail="1">
        <button type="button">Reply to Ann</button>
      </div>
      <label>
        <input type="checkbox" />
        All day
      </label>
    </>,
  );
  const focused = page.getByLabelText(step.focused, { exact: true });
  await focused.click();
  await page.getByText(step.clicked, { exact: true }).click();
  expect(document.activeElement === focused.element()).toBe(step.stays);
  const isChecked = page.getByRole('checkbox').element().matches(':checked');
  expect(isChecked).toBe(step.clicked === 'All day');
});
