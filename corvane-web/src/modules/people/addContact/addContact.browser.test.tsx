/*
 * Drives both steps of adding a contact through a button, with a hand-made store in place of the
 * people SDK. The folder model holds a single folder and doesn't change, and creating a folder
 * fails with the empty-name code. What counts is the pair of saveContact calls and the arguments
 * of the detail callback.
 */
import { err, ok } from 'corvane-err-utils';
import { renderFeature } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { ContactStore } from './contactStore.ts';
import { useAddAsContact, useAddContactToFolders } from './useAddAsContact.tsx';

it('saves an address as a contact and then files it in a folder', async () => {
  const folders = {
    value: { dataList: [{ id: '5', name: 'Suppliers' }] },
    isComplete: false,
    // Subscribing does nothing and returns a no-op for unsubscribing, since this model has no
    // updates to report.
    onUpdate: () => () => undefined,
    onComplete: () => () => undefined,
  };
  const saveContact = vi.fn<ContactStore['saveContact']>(async () => ok({ contactId: 'c1' }));
  const peopleSDK: ContactStore = {
    saveContact,
    createContactFolder: async () => err({ code: 'PEOPLE_CONTACT_FOLDER_NAME_EMPTY', reason: '' }),
    getContactsFoldersRM: () => folders,
  };
  const onShowContactDetail = vi.fn();
  const ann = { email: 'ann@x.example', name: 'Ann' };
  function AddButton() {
    const { contextHolder, openAddContactToFoldersModal } = useAddContactToFolders(peopleSDK);
    const add = useAddAsContact({ peopleSDK, openAddContactToFoldersModal, onShowContactDetail });
    return (
      <>
        <button type="button" onClick={() => add(ann)}>
          Add Ann
        </button>
        {contextHolder}
      </>
    );
  }
  await renderFeature(<AddButton />);
  const button = (name: string) => page.getByRole('button', { name });

  await button('Add Ann').click();
  await button('Choose folders').click();
  await button('New folder').click();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Enter a name.')).toBeVisible();
  // The failed creation must leave the input open rather than fall back to the button.
  await expect.element(page.getByRole('textbox')).toBeVisible();

  await page.getByText('Suppliers').click();
  // The open folder row has a confirm button of its own ahead of the dialog's, hence the last one.
  await button('OK').last().click();
  await button('View').click();
  // The second save repeats the contact with id c1 instead of making another. An id that is
  // present but undefined in the first call would still match, as toEqual ignores undefined
  // properties.
  expect(saveContact.mock.calls).toEqual([
    [{ basicInfo: ann, tagIds: ['100000000'] }],
    [{ id: 'c1', basicInfo: { ...ann, firstName: 'Ann' }, tagIds: ['5'] }],
  ]);
  expect(onShowContactDetail).toHaveBeenCalledWith({ contactId: 'c1', folderId: '5' });
});
