import { colleagueEmail, connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';

it('adds a shared calendar with the button in its mail', async () => {
  const backend = await connectTestBackend();
  const store = { storageOwner: colleagueEmail, storageType: 'corvane_mt_calendar' } as const;
  const { data: folder } = await backend.requestAs(colleagueEmail, 'CalendarAddFolder', {
    ...store,
    funcName: 'calendarAddFolder',
    parameters: JSON.stringify({ name: 'Tides', color: '#112233', selected: true }),
  });
  await backend.requestAs(colleagueEmail, 'CalendarFolderChangeShareTo', {
    ...store,
    ...{ shareObject: folder.id, addresses: JSON.stringify([sampleEmail]) },
    ...{ isClear: '0', isShare: '1', perm: '1' },
  });

  const { sdk } = await renderMainWindow({ backend });
  await page.getByText('Jonas Adeyemi has shared a calendar with you').first().click();
  await page.frameLocator(page.getByTitle('Mail body')).getByText('Accept').click();
  const question = page.getByRole('dialog', { name: 'Add this shared calendar?' });
  await expect
    .element(question.getByText(new RegExp(`A calendar of ${colleagueEmail} will appear`)))
    .toBeVisible();
  await question.getByRole('button', { name: 'Continue' }).click();
  await expect.element(page.getByText(/The shared calendar was added/)).toBeVisible();
  expect(sdk.calendarSDK.getCalendarFolderRM().value.folders?.at(-1)).toMatchObject({
    name: 'Tides (Jonas Adeyemi)',
    isShared: true,
    permisson: '1',
  });
});
