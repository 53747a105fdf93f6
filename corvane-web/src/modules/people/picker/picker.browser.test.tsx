/*
 * Drives the people and department pickers in a browser, from opening to the value their promise
 * settles with. `renderPicker` mounts a component that owns both hooks and returns functions that
 * open the dialogs; the tests then find things by role and accessible name, as a user would.
 * Through `backend.control` requests can be made to fail or be held back, which has to be arranged
 * before the step that sends them.
 */
import {
  findAccessibilityFaults,
  type RenderFeatureOptions,
  renderFeature,
} from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useDepartmentsSelectModal } from '../departments/useDepartmentsSelectModal.tsx';
import { getSelectedMailboxes, type SelectPeopleParams } from './selection.ts';
import { usePeopleSelectModal } from './usePeopleSelectModal.tsx';

// Loads the dialog's module up front, so that a test which opens the dialog does not spend its
// waiting time on this import.
await import('./PeopleSelectModal.tsx');

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const node = (name: string) => page.getByRole('treeitem', { name, exact: true });
/**
 * Matches the start of the name, since a row's label can go on after it. The name is used as a
 * pattern, which is why some calls end in `\\b`: without it "Docker 1" would also match "Docker
 * 10".
 */
const person = (name: string) => button(new RegExp(`^${name}`));
const oneBox = [{ id: 'box', name: 'Chosen' }];

/**
 * The click puts the focus on the node, which the arrow key needs in order to open it.
 */
async function expand(name: string) {
  await node(name).click();
  await userEvent.keyboard('{ArrowRight}');
}

/**
 * The button is looked up on the whole page, not inside the node, so the hover has to come first
 * to bring out the right one.
 */
async function pressHoverButton(nodeName: string, title: string) {
  await node(nodeName).hover();
  await button(title).click();
}

async function renderPicker(options?: RenderFeatureOptions) {
  // Assigned on each render of `Owner`. The functions returned below read it when they are called,
  // so they use the hooks of the latest render.
  let hooks: ReturnType<typeof usePeopleSelectModal> & ReturnType<typeof useDepartmentsSelectModal>;
  function Owner() {
    const people = usePeopleSelectModal();
    const departments = useDepartmentsSelectModal();
    hooks = { ...people, ...departments };
    return people.modalPlaceholder ?? departments.modalPlaceholder;
  }
  return {
    ...(await renderFeature(<Owner />, options)),
    open: (params: Partial<SelectPeopleParams> = {}) =>
      hooks.selectPeople({ resultBoxList: oneBox, ...params }),
    openDepartments: (params: Parameters<typeof hooks.selectDepartments>[0]) =>
      hooks.selectDepartments(params),
  };
}

it('fills the active box from the lists and the search, each person once', async () => {
  const { open } = await renderPicker();
  const picked = open({
    resultBoxList: [
      { id: 'to', name: 'To', maxCount: 3 },
      { id: 'cc', name: 'Cc' },
    ],
    defaultSelectedPeople: { to: [{ type: 'mail_user', addr: 'Ben.Larsen@northmere.example' }] },
  });
  await expect.element(page.getByRole('combobox')).toHaveFocus();
  // Ben is in the box from the start, without a name, so this click adds nobody. The empty string
  // in the expected names is that first entry.
  await person('Ben Larsen').click();
  await person('Aisha Karim').click();
  // The box now holds 2 of 3, so `addItems` has room for one more of the VIP contacts and reports
  // the box as full.
  await pressHoverButton('VIP contacts', 'Add everyone in this list');
  await expect.element(page.getByText('You can choose up to 3.')).toBeVisible();

  await page.getByRole('tab', { name: 'Cc (0)' }).click();
  await node('My contacts').click();
  await node('No folder(2)').click();
  await person('Fiona').click();
  await expect.element(person('Harbour Taxis')).not.toBeInTheDocument();
  // With the focus in the tree.
  await userEvent.keyboard('marianne');
  await expect.element(page.getByRole('combobox')).toHaveValue('marianne');
  await page.getByText('Customs-Port Office').first().click();
  await expect.element(page.getByRole('combobox')).toHaveValue('');
  // Fiona is already in Cc, so the second click adds nothing. The box holds Fiona and then
  // Marianne, and removing the first entry leaves Marianne; a duplicate of Fiona would show up in
  // the result.
  await person('Fiona').click();
  await button('Remove').first().click();
  expect(await findAccessibilityFaults(page.getByRole('dialog').element())).toEqual([]);
  await button('OK').click();

  const result = await picked;
  // A failed result is read as an empty box, so it makes the comparison below fail instead of
  // throwing here.
  const names = (box: string) =>
    getSelectedMailboxes(result.isOk() ? result.value[box] : []).map(({ name }) => name);
  expect([names('to'), names('cc')]).toEqual([
    ['', 'Aisha Karim', 'Greta Halvorsen'],
    ['Marianne Holt'],
  ]);
});

// Both settings of the feature have to give the same ids and the same names.
it.each([true, false])('adds departments by their path (gateway: %s)', async (isGateway) => {
  const { open } = await renderPicker({ features: { enableV2DepartmentAPI: isGateway } });
  const picked = open({ enablePeopleTypes: ['directory'], enableSelectDepartment: true });
  await expand('Operations');
  await pressHoverButton('Quayside', 'Add the department');
  await expect.element(page.getByText('(1)')).toBeVisible();
  // The tree labels this node "Organisation", but the result carries the department's real name,
  // "Northmere", and the id "0".
  await pressHoverButton('Organisation', 'Add the department');
  await expect.element(page.getByText('(2)')).toBeVisible();
  // Only the directory was asked for, so mail groups can't be added from a department either.
  await expect.element(button("Add the department's mail group")).not.toBeInTheDocument();
  await expect.element(node('Meeting rooms')).not.toBeInTheDocument();
  await button('OK').click();
  expect((await picked).value).toEqual({
    box: [
      { type: 'mail_dept', mailDeptId: 'quayside', name: 'Operations-Quayside' },
      { type: 'mail_dept', mailDeptId: '0', name: 'Northmere' },
    ],
  });
});

it('shows a failed department as failed, and pages through it after a retry', async () => {
  const { open, backend } = await renderPicker();
  await backend.control.addDepartment({ name: 'Docks', size: 45 });
  void open({ enablePeopleTypes: ['directory'] });
  await expect.element(person('Ben Larsen')).toBeVisible();
  // Set only after the first list is visible; earlier, the request for that list could have used
  // up the failure.
  await backend.control.failNext({ request: 'AccountGetAccountList', failure: { status: 400 } });
  await node('Docks').click();
  await button('Retry').click();
  await person('Docker 1\\b').click();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(person('Docker 2\\b')).toHaveFocus();
  const list = page.getByRole('region', { name: 'Docks' }).element();
  // The list is virtualised and has only the rows near the visible part in the document. Each poll
  // scrolls further, until the last of the 45 people has been loaded and drawn.
  await expect
    .poll(() => {
      list.querySelector('[data-virtuoso-scroller]')?.scrollBy(0, 1000);
      return list.textContent;
    })
    .toContain('Docker 45');
});

it('offers a retry in place of contact folders that failed to load', async () => {
  const { open, backend } = await renderPicker();
  const request = 'ContactsQueryContactsFolders';
  // Has to precede `open`, because the folders may be requested as soon as the picker opens.
  await backend.control.failNext({ request, failure: { status: 400 } });
  void open();
  await node('My contacts').click();
  await node('Loading failed. Retry').click();
  await expect.element(node('No folder(2)')).toBeVisible();
});

it('offers nothing but rooms when asked for rooms, and settles when its owner goes', async () => {
  const { open, rerender } = await renderPicker();
  const picked = open({ enablePeopleTypes: ['meeting-room'] });
  await expect.element(person('Chart Room')).toBeVisible();
  expect(page.getByRole('treeitem').elements()).toHaveLength(1);
  await page.getByRole('combobox').fill('clara');
  // The search keeps to the requested type as well, so a person's name finds nothing.
  await expect.element(page.getByText('No matches').first()).toBeInTheDocument();
  // Unmounts the owner with the picker still open. The promise must settle as cancelled, or the
  // caller would wait forever.
  rerender(null);
  expect((await picked).value).toMatchObject({ code: 'PEOPLE_SELECT_MODAL_CANCEL' });
});

it('lists a department once, never the root, and returns the defaults on cancel', async () => {
  const { openDepartments } = await renderPicker();
  const defaultSelectedDepartments = [{ id: 'sales', name: 'Sales' }];
  const confirmed = openDepartments({ defaultSelectedDepartments });
  // The second click on Finance must not add it again, and the click on the root must add nothing,
  // which leaves the default and Finance.
  for (const name of ['Finance', 'Finance', 'Organisation']) await node(name).click();
  await button('OK').click();
  expect((await confirmed)?.map(({ id }) => id)).toEqual(['sales', 'finance']);

  const cancelled = openDepartments({ defaultSelectedDepartments });
  await node('Finance').click();
  await button('Cancel').click();
  // `toBe` asks for the very array that was passed in, not an equal copy, and so also shows that
  // the click on Finance was dropped.
  expect(await cancelled).toBe(defaultSelectedDepartments);
});

it('passes on nobody whose lookup ends after the picker was cancelled', async () => {
  const { open, backend, sdk } = await renderPicker();
  const onChoosing = vi.fn();
  const cancelled = open({ onChoosing });
  await person('Aisha Karim').click();
  // The spy still calls the real method; it is there to get hold of the promise of the lookup.
  const lookUp = vi.spyOn(sdk.peopleSDK, 'getAllVipContactList');
  const request = 'ContactsGetVipContactList';
  await backend.control.hold({ request });
  await pressHoverButton('VIP contacts', 'Add everyone in this list');
  await expect.element(page.getByText('Adding…')).toBeVisible();
  await button('Cancel').click();
  await cancelled;
  await backend.control.release({ request });
  // Waits until the released lookup has ended. Without this the check below could pass merely
  // because the late result had not arrived yet.
  await lookUp.mock.results[0]?.value;
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // Exactly two calls: the choice of Aisha, and undefined on closing. A third would mean that the
  // late VIP contacts were passed on.
  expect(onChoosing.mock.calls).toEqual([
    [{ box: [expect.objectContaining({ name: 'Aisha Karim' })] }],
    [undefined],
  ]);
});
