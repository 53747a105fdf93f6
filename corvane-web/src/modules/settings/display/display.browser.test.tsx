import { sampleEmail } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { pickRadio, poll, save, shown, toggle } from '../testing/renderSettings.tsx';
import { readProfileDisplay, readV2Display } from './displayData.ts';

it('starts complete for an account that has stored nothing', () => {
  expect({ ...readProfileDisplay({}), ...readV2Display({}) }).toMatchObject({
    priorDisplayNameRcpType: '1',
    mailSplitModeV5: true,
    sessionMode: true,
    editorFont: { family: '', size: '', color: '' },
    weekStart: 0,
    pageDensity: 'COMFORTABLE',
    attachmentPosition: 'TOP',
    attachmentPreviewOpenMode: 'MODAL',
  });
});

it('changes the mail list and the reading pane', async () => {
  const { backend } = await renderMainWindow({ url: '/settings?menuId=display-setting' });
  await toggle('Preview text').click();
  await pickRadio('Above the text');
  await save();

  await backend.control.receiveMail({
    email: sampleEmail,
    from: { email: 'omar@harbour.example' },
    subject: 'Tide tables',
    body: 'High water at noon',
    fileNames: ['tides.txt'],
  });
  await page.getByRole('tab', { name: 'Mail', exact: true }).click();
  const list = page.getByRole('group', { name: 'Mail list' });
  await shown(list.getByText('Tide tables'));
  expect(list.element().textContent).not.toContain('High water');

  await list.getByText('Tide tables').click();
  const card = page.getByRole('button', { name: /tides\.txt/ }).last();
  await shown(card);
  const bodyTop = () => document.querySelector('article iframe')?.getBoundingClientRect().top ?? 0;
  await poll(() => bodyTop() - card.element().getBoundingClientRect().top).toBeGreaterThan(0);
});
