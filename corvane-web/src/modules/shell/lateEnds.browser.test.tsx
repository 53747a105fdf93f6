/*
 * Checks that a slow removal doesn't pull the user away from where they went in the meantime. Each
 * case starts a removal whose request the backend holds back, then moves on to something else. The
 * test releases the request, waits for the removed item to vanish and checks that the user's new
 * place is still marked. The helpers at the top find items by role and name.
 */
import { type TestBackend, unwrap } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { type Locator, page } from 'vitest/browser';

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Takes the last dialog, so if several are open the button is looked up in only one.
 */
const dialogButton = (name: string) =>
  page.getByRole('dialog').last().getByRole('button', { name, exact: true });
const folder = (name: string) => page.getByRole('treeitem', { name, exact: true });
const group = (name: string) =>
  page.getByRole('navigation', { name: 'My groups' }).getByRole('button', { name });
const file = (name: string) => page.getByRole('row').filter({ has: page.getByText(name) });
const tick = (name: string) => page.getByRole('checkbox', { name }).click();

interface Case {
  url: string;
  /** Takes long. */
  request: Parameters<TestBackend['control']['hold']>[0]['request'];
  prepare?: (window: Awaited<ReturnType<typeof renderMainWindow>>) => Promise<unknown>;
  start: () => Promise<void>;
  /** What the user does meanwhile. */
  goOn: () => Promise<void>;
  /**
   * A function, like kept, so that the locator is built when the test needs it and not when the
   * table is set up.
   */
  removed: () => Locator;
  /** Where the user still is after that. */
  kept: () => Locator;
  /**
   * The attribute and value that show that kept is the current or selected item.
   */
  mark: [name: string, value: string];
}

it.each<[string, Case]>([
  [
    'a deleted contact folder',
    {
      url: '/people?navType=contacts',
      request: 'ContactsRemoveContactFolder',
      async start() {
        // Opens the folder first, so the user is inside the one being deleted and has to move away
        // from it.
        await folder('Carriers').click();
        await folder('Carriers').click({ button: 'right' });
        await page.getByRole('menuitem', { name: 'Delete' }).click();
        await dialogButton('Delete').click();
      },
      goOn: () => folder('VIP contacts').click(),
      removed: () => folder('Carriers'),
      kept: () => folder('VIP contacts'),
      mark: ['aria-selected', 'true'],
    },
  ],
  [
    'a group that the user leaves',
    {
      url: '/group/budget@northmere.example/settings',
      request: 'GroupExitGroupForMember',
      // Without it, the user would be at the first group, which is also where the end could lead.
      prepare: async ({ sdk }) =>
        unwrap(
          await sdk.groupSDK.createGroup({
            groupName: 'Tug crew',
            groupEmail: 'tugs@northmere.example',
          }),
        ),
      async start() {
        await button('Leave group').click();
        await dialogButton('Leave').click();
      },
      // The new group, made in prepare, is the place to go while leaving the old one is pending.
      goOn: () => group('Tug crew').click(),
      removed: () => group('Budget round'),
      kept: () => group('Tug crew'),
      mark: ['aria-current', 'page'],
    },
  ],
  [
    'deleted files',
    {
      url: '/drive?driveType=NetDisk',
      request: 'DriveDeleteFiles',
      async start() {
        await tick('Berth plan.csv');
        await page.getByRole('group', { name: 'File actions' }).getByText('Delete').click();
        await dialogButton('Delete').click();
      },
      // Here the user stays on the page, and what has to survive is the new selection.
      goOn: () => tick('Handover notes.txt'),
      removed: () => file('Berth plan.csv'),
      kept: () => file('Handover notes.txt'),
      mark: ['aria-selected', 'true'],
    },
  ],
])('the end of %s leaves the user where they have gone', async (_, late) => {
  const { request, removed, kept, mark } = late;
  await page.viewport(1280, 720);
  const window = await renderMainWindow({ url: late.url });
  const { backend } = window;
  await late.prepare?.(window);
  // Set before the removal starts, so that its request can't finish early.
  await backend.control.hold({ request });
  await late.start();
  await late.goOn();
  // Confirms that the user has arrived before the removal may end; otherwise the final check could
  // not tell staying from arriving late.
  await expect.element(kept()).toHaveAttribute(...mark);
  await backend.control.release({ request });
  // The vanished item shows that the removal has taken effect in the window, so the mark is
  // checked after that and not too soon.
  await expect.element(removed()).not.toBeInTheDocument();
  await expect.element(kept()).toHaveAttribute(...mark);
});
