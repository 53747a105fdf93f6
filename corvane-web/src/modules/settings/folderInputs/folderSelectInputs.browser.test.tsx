/*
 * Tests the two folder inputs through what a user does: opening the field, searching, picking, and
 * creating a folder. The mail input runs against a test backend, whose requests can be held to fix
 * the order of events. The input for an imported mailbox gets a small navigation model instead.
 */
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { renderFeature } from 'corvane-testing/feature';
import { ReactiveModel } from 'corvane-utils';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { MailFolderSelectInput, PSTFolderSelectInput } from './folderSelectInputs.tsx';

const field = () => page.getByRole('combobox', { name: 'Folder', exact: true });

async function pick(name: string) {
  await field().click();
  await page.getByRole('menu').getByText(name, { exact: true }).click();
  // Waits for the popup to close, so that the next pick starts with a closed field and its click
  // opens the popup again.
  await expect.element(field()).toHaveAttribute('aria-expanded', 'false');
}

it('picks a folder of the account, or none with the all-folders entry', async () => {
  const onChange = vi.fn();
  await renderFeature(
    <MailFolderSelectInput aria-label="Folder" value={SystemFolderIds.inbox} onChange={onChange} />,
  );
  await expect.element(field()).toHaveTextContent('Inbox');
  await field().click();
  await expect.element(page.getByRole('searchbox')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(field()).toHaveFocus();
  await pick('Spam');
  await pick('All folders');
  // Opening the picker and leaving it with Escape reports nothing, so just the two picks are
  // listed. The all-folders entry arrives as undefined.
  expect(onChange.mock.calls).toEqual([[SystemFolderIds.spam], [undefined]]);
});

it('searches with what is typed right after the click', async () => {
  await renderFeature(<MailFolderSelectInput aria-label="Folder" />);
  const search = page.getByRole('searchbox');
  // Keys for a picker whose code is loading are kept.
  await field().click();
  // This first opening waits for the picker to load. The second one below can then expect the
  // focus without any waiting.
  await expect.element(search).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(search).not.toBeInTheDocument();
  const button = field().element();
  // A direct DOM click runs its handlers before it returns, so the check after it sees the focus
  // at that very moment, with no time for a later frame to help.
  if (button instanceof HTMLElement) button.click();
  // The next frame can take long.
  expect(document.activeElement).toBe(search.element());
});

it('chooses a new folder after the picker has closed, unless another one was chosen since', async () => {
  const onChange = vi.fn();
  const { backend, sdk } = await renderFeature(
    <>
      <input aria-label="Name" />
      <MailFolderSelectInput aria-label="Folder" placeholder="None" onChange={onChange} />
    </>,
  );
  const getFolders = () => sdk.mailSDK.getNavigationRM().value.folders;
  const findId = (name: string) => getFolders().find((folder) => folder.name === name)?.id;
  const request = 'NavigateCreateFolder';
  const other = page.getByRole('textbox', { name: 'Name' });
  for (const name of ['Cranes', 'Berths']) {
    // Holding the request keeps the folder from being created until the picker has closed and the
    // user has moved on.
    await backend.control.hold({ request });
    await field().click();
    await expect.element(page.getByRole('searchbox')).toHaveFocus();
    await userEvent.keyboard(`${name}{Enter}`);
    await other.click();
    await expect.element(field()).toHaveAttribute('aria-expanded', 'false');
    // In the first round nothing else is chosen, so Cranes is reported once it exists. In the
    // second, Spam is picked while Berths is still being created, and Berths must not replace it.
    if (name === 'Berths') await pick('Spam');
    // Puts the focus in the other field, so that the check after the release can tell whether the
    // late folder pulls it back.
    await other.click();
    await backend.control.release({ request });
    await expect.poll(() => findId(name)).toBeDefined();
    await expect.element(other).toHaveFocus();
  }
  expect(onChange.mock.calls).toEqual([[findId('Cranes')], [SystemFolderIds.spam]]);
});

it('names the folder of an imported mailbox once its folders have loaded', async () => {
  class Navigation extends ReactiveModel<{ folders: { id: string; name: string }[] }> {
    deactivate = () => undefined;
  }
  // Starts without folders, so the value 'a' has no name when the input is first rendered. The
  // folders are set only afterwards.
  const navigation = new Navigation({ initValue: { folders: [] } });
  const onChange = vi.fn();
  const pstMailSDK = { getNavigationRM: () => navigation };
  await renderFeature(
    <PSTFolderSelectInput
      aria-label="Folder"
      value="a"
      pstMailSDK={pstMailSDK}
      onChange={onChange}
    />,
  );
  navigation.setValue({
    folders: [
      { id: 'a', name: 'Archive' },
      { id: 'b', name: 'Bills' },
    ],
  });
  await expect.element(field()).toHaveTextContent('Archive');
  await pick('Bills');
  expect(onChange).toHaveBeenCalledExactlyOnceWith('b');
});
