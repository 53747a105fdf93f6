import {
  CorVaneInputDropdown,
  CorVaneMenuItem,
  CorVaneSubMenu,
  useReactiveValue,
} from 'corvane-component';
import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { findAccessibilityFaults, renderFeature } from 'corvane-testing/feature';
import { useMemo } from 'react';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useCoreSDK } from '#web/hooks/index.ts';
import { receiveMails } from '../testing/mailbox.ts';
import { MailFolderSelect } from './folderSelect/index.ts';
import { MailToolbarTagSelect } from './tagSelect/index.ts';
import { MailHoverToolbar } from './toolbar/MailHoverToolbar.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });

function Row({ mailId, onClick }: { mailId: string; onClick: () => void }) {
  const { mailSDK } = useCoreSDK();
  const list = useMemo(() => mailSDK.getMailListRMV2({ folderId: '2' }, 20, 'from'), [mailSDK]);
  const { pages } = useReactiveValue(list).value;
  const row = pages.flat().find((one) => one.mailId === mailId);
  return (
    // biome-ignore lint/a11y: it stands in for a list row.
    <div onClick={onClick}>
      {row && <MailHoverToolbar {...row} id={mailId} type="mail" isRead={row.read} />}
    </div>
  );
}

async function renderRow() {
  const backend = await connectTestBackend();
  const { rows, findIn } = await receiveMails(backend);
  const onClick = vi.fn();
  const row = <Row mailId={String(rows[0]?.mailId)} onClick={onClick} />;
  const { sdk } = await renderFeature(row, { backend });
  const findTag = (name: string) =>
    sdk.mailSDK.getNavigationRM().value.tags.find((tag) => tag.name === name);
  return { backend, onClick, findTag, getStored: async () => (await findIn('2'))[0] };
}

it('marks a mail from its toolbar, and leaves it as it was when the service refuses', async () => {
  const { backend, onClick, getStored } = await renderRow();
  await backend.control.failNext({ request: 'MailOperateMails', failure: { status: 500 } });
  await button('Mark as important').click();
  await expect.element(page.getByText(/error code/)).toBeVisible();

  for (const name of ['Mark as important', 'Mark as read', 'Flag for follow-up', 'Mark as done']) {
    await button(name).click();
    await expect.element(button(name)).not.toBeInTheDocument();
  }
  expect(await getStored()).toMatchObject({ read: true });
  expect((await getStored())?.tagList.sort()).toEqual(['11', '2']);
  await button('Clear flag').click();
  await expect.poll(async () => (await getStored())?.tagList).toEqual(['11']);
  expect(onClick).not.toHaveBeenCalled();
});

it('creates a tag in the picker, puts it on the mail, and deletes it again', async () => {
  const { onClick, findTag, getStored } = await renderRow();
  await button('Tags').dblClick();
  await button('New tag').click();
  await button('Create').click();
  await expect.element(page.getByText(/Enter a name/)).toBeVisible();
  await page.getByRole('textbox').fill('R&D');
  await userEvent.keyboard('{Enter}');
  await expect.element(button('R&D')).toHaveAttribute('aria-pressed', 'true');
  expect((await getStored())?.tagList).toEqual([findTag('R&D')?.id]);

  await userEvent.keyboard('r&{ArrowDown}{Tab}{Enter}');
  await expect.element(page.getByRole('menuitem', { name: /tagged “R&D”/ })).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await button('Delete').click();
  await expect.poll(() => findTag('R&D')).toBeUndefined();
  await expect.element(page.getByRole('searchbox')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Tags')).toHaveFocus();
  expect(onClick).not.toHaveBeenCalled();
});

it.each([
  { outcome: 'joins the latest selection', selectionKey: 'a', selections: [['late', 'new']] },
  { outcome: 'is not applied to other mail', selectionKey: 'b', selections: [] },
])('a tag that took long to create $outcome', async ({ selectionKey, selections }) => {
  const onSelect = vi.fn();
  const { backend, rerender, sdk } = await renderFeature(
    <MailToolbarTagSelect selectionKey="a" onSelect={onSelect} />,
  );
  const createTag = vi.spyOn(sdk.mailSDK, 'createTag');
  await backend.control.hold({ request: 'NavigateCreateTag' });
  await button('New tag').click();
  await userEvent.keyboard('Slow{Enter}');
  rerender(
    <MailToolbarTagSelect
      selectionKey={selectionKey}
      onSelect={onSelect}
      selectedTagIds={['late']}
    />,
  );
  await backend.control.release({ request: 'NavigateCreateTag' });
  const { id } = (await createTag.mock.results[0]?.value)?.value ?? {};
  await expect.element(button('Slow')).toBeVisible();
  const expected = selections.map((ids) => [ids.map((one) => (one === 'new' ? id : one))]);
  expect(onSelect.mock.calls).toEqual(expected);
});

it('finds and creates folders by keyboard inside a menu', async () => {
  const onSelect = vi.fn();
  const children = (
    <CorVaneSubMenu key="move" title="Move">
      <MailFolderSelect enableSystemFolder onSelect={onSelect} />
    </CorVaneSubMenu>
  );
  const { backend, sdk } = await renderFeature(
    <CorVaneInputDropdown trigger={['click']} menu={{ children }}>
      <button type="button">More</button>
    </CorVaneInputDropdown>,
  );
  const getChosenName = () =>
    sdk.mailSDK.getNavigationRM().value.foldersIdMap[onSelect.mock.lastCall?.[0]]?.name;

  for (const [typed, name] of [
    ['crane 7', 'Crane 7'],
    ['Q3 (draft', 'Q3 (draft'],
  ]) {
    await button('More').click();
    await page.getByRole('menuitem', { name: /Move/ }).click();
    await expect.element(page.getByRole('searchbox')).toHaveFocus();
    await userEvent.keyboard(`${typed}{Enter}`);
    await expect.poll(getChosenName).toBe(name);
    await expect.poll(() => page.getByRole('menuitem').query()).toBeNull();
  }

  // Without `onCreate`, whoever closes the menu before the new folder exists doesn't wait for it.
  onSelect.mockClear();
  await backend.control.hold({ request: 'NavigateCreateFolder' });
  await button('More').click();
  await page.getByRole('menuitem', { name: /Move/ }).click();
  await expect.element(page.getByRole('searchbox')).toHaveFocus();
  await userEvent.keyboard('Slow{Enter}');
  await button('More').click();
  await expect.poll(() => page.getByRole('menuitem').query()).toBeNull();
  await backend.control.release({ request: 'NavigateCreateFolder' });
  const getNames = () => sdk.mailSDK.getNavigationRM().value.folders.map(({ name }) => name);
  await expect.poll(getNames).toContain('Slow');
  await new Promise((resolve) => setTimeout(resolve));
  expect(onSelect).not.toHaveBeenCalled();
});

it('gets what is typed once its entry has opened it', async () => {
  const children = [
    <CorVaneMenuItem key="delete" title="Delete" />,
    <CorVaneSubMenu key="move" title="Move">
      <MailFolderSelect onSelect={vi.fn()} />
    </CorVaneSubMenu>,
  ];
  await renderFeature(
    <CorVaneInputDropdown autoFocus destroyOnHidden trigger={['click']} menu={{ children }}>
      <button type="button">More</button>
    </CorVaneInputDropdown>,
  );
  const entry = page.getByRole('menuitem', { name: 'Move' });
  const search = page.getByRole('searchbox');
  await button('More').click();
  // The menu opens only when the pointer has rested on the entry for a moment.
  const title = (await entry.findElement()) as HTMLElement;
  title.click();
  await entry.hover();
  await expect.element(search).toHaveFocus();
  await entry.click();
  await userEvent.keyboard('ra');
  await expect.element(search).toHaveValue('ra');

  // After a key, the menu opens without taking the focus from the current entry.
  await userEvent.keyboard('{Escape}{Enter}');
  await expect.element(page.getByRole('menuitem', { name: 'Delete' })).toHaveFocus();
  await button('More').hover();
  await entry.hover();
  await expect.element(search).toBeVisible();
  // At another place, as the browser would take it for a double click with the one before.
  await entry.click({ position: { x: 4, y: 4 } });
  await userEvent.keyboard('ship');
  await expect.element(search).toHaveValue('ship');

  // Whoever opens the menu with the mouse has stopped using keys, and a letter is meant for the search.
  await userEvent.keyboard('{Escape}{Escape}');
  await expect.element(entry).not.toBeInTheDocument();
  await button('More').click();
  await expect.element(page.getByRole('menuitem', { name: 'Delete' })).toHaveFocus();
  await userEvent.keyboard('x');
  await entry.hover();
  await expect.element(search).toHaveFocus();
});

it('mounts the rows of many folders as they are scrolled, and shows the selected one at once', async () => {
  const backend = await connectTestBackend();
  await backend.control.fillFolders({ email: sampleEmail, groups: 400, foldersPerGroup: 0 });
  const { sdk, rerender } = await renderFeature(null, { backend });
  const findId = () =>
    sdk.mailSDK.getNavigationRM().value.folders.find(({ name }) => name === 'Group 200')?.id;
  await expect.poll(findId).toBeDefined();
  rerender(<MailFolderSelect selectedFolderId={findId()} onSelect={vi.fn()} />);

  const row = (name: string) => page.getByRole('menuitem', { name, exact: true });
  await expect.element(row('Group 200')).toBeInViewport();
  expect(row('Group 400').query()).toBeNull();
  const scrollToEnd = () => page.getByRole('menu').element().scrollTo(0, 1e6);
  await expect.poll(() => scrollToEnd() ?? row('Group 400').query()).not.toBeNull();
});

it('gives axe-core nothing to find in either picker', async () => {
  await renderFeature(
    <>
      <MailFolderSelect enableSystemFolder showUnreadMailCount onSelect={vi.fn()} />
      <MailToolbarTagSelect onSelect={vi.fn()} />
    </>,
  );
  await expect.element(button('Safety')).toBeVisible();
  await expect.element(page.getByRole('menuitem', { name: 'Projects' })).toBeVisible();
  expect(await findAccessibilityFaults()).toEqual([]);
});
