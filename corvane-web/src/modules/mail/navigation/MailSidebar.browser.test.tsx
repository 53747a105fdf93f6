/*
 * Drives the whole sidebar in a real browser against a test backend, and checks both what the user
 * sees and what the service has stored. The helpers at the top find rows, menus and buttons by
 * their accessible names and send drags as raw events. Changes arrive asynchronously, so most
 * expectations are polled. To test races, a test holds a request on the backend, acts while it is
 * pending and then releases it. To test a sudden end, it waits until a form is kept, closes the
 * sidebar and renders another on the same backend.
 */
import { colleagueEmail, connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import {
  findAccessibilityFaults,
  holdFormReads,
  renderFeature,
  whenFormsKept,
} from 'corvane-testing/feature';
import type { ReactNode } from 'react';
import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useCoreSDK } from '#web/hooks/index.ts';
import { type MailDragData, useMailDragDataAccessor } from '../shared/dragData.ts';
import { listOnService, receiveMails } from '../testing/mailbox.ts';
import { NavigationLoadTip } from './NavigationLoadTip.tsx';
import {
  childLabels,
  folderIds,
  item,
  readNavigation,
  renderSidebar,
  rowOf,
} from './testing/renderSidebar.tsx';

/**
 * Repeats the read until the matcher passes or time runs out. The comma in `<T,>` keeps TSX from
 * taking the type parameter for a tag.
 */
const poll = <T,>(read: () => T) => expect.poll(read);
/**
 * Reads the `aria-label` and not the text, so an element that is named by its content alone gives
 * no label here.
 */
const focusedLabel = () => document.activeElement?.ariaLabel;
const hasDot = (name: string) => rowOf(name).querySelector('[data-testid$="red-dot"]') !== null;
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Matches the start of the name, so an entry is found even if more text follows its label. The
 * name becomes part of a pattern, so characters that are special in one would need escaping.
 */
const menuItem = (name: string) => page.getByRole('menuitem', { name: new RegExp(`^${name}`) });
const nameField = () => page.getByRole('textbox', { name: 'Folder name' });

/**
 * Opens the row's context menu and clicks the entries in turn. Several entries lead through
 * submenus: `'Sort folders', 'A to Z'` opens the first and picks from it.
 */
async function choose(row: string | ReturnType<typeof item>, ...entries: string[]) {
  await userEvent.click(rowOf(row), { button: 'right' });
  for (const entry of entries) await menuItem(entry).click();
}

/**
 * Goes from the outside in: a subfolder has no row until the click on its parent has unfolded it,
 * hence the wait before each click.
 */
async function open(...names: string[]) {
  for (const name of names) {
    await expect.element(item(name)).toBeVisible();
    await userEvent.click(rowOf(name));
  }
}

/** Sends the events of a drag that ends on the middle of `target`; returns whether it was taken. */
function dragOnto(target: Element, dataTransfer: DataTransfer) {
  const { top, height } = target.getBoundingClientRect();
  const init = { dataTransfer, bubbles: true, cancelable: true, clientY: top + height / 2 };
  target.dispatchEvent(new DragEvent('dragover', init));
  // `dispatchEvent` returns false once a handler has called `preventDefault`, which is how a drop
  // target accepts. The negation turns that into true for a drop that was taken.
  return !target.dispatchEvent(new DragEvent('drop', init));
}

/**
 * The caller passes the returned `DataTransfer` on to the drop, as a browser does within one drag.
 * No `dragend` is ever sent, so to the page each of these drags stays unfinished.
 */
function startDrag(source: Element) {
  const dataTransfer = new DataTransfer();
  source.dispatchEvent(new DragEvent('dragstart', { dataTransfer, bubbles: true }));
  return dataTransfer;
}

/**
 * Makes a button that stands in for dragged mails. What it carries is read only at `dragstart`, so
 * one button serves drags with different content. It has to be rendered beside the sidebar,
 * because the SDK that goes into the drag data comes from a hook.
 */
function createMailSource() {
  const source = { data: undefined as Omit<MailDragData, 'sdk'> | undefined };
  function MailSource() {
    const sdk = useCoreSDK();
    const { setDragSourceData } = useMailDragDataAccessor();
    return (
      <button
        type="button"
        draggable
        onDragStart={() => source.data && setDragSourceData({ ...source.data, sdk })}
      >
        Mails
      </button>
    );
  }
  function drop(actionTarget: MailDragData['actionTarget'], folderId: string, target: Element) {
    // Has to be set before the drag starts: with no data, the button's handler adds nothing to the
    // drag.
    source.data = { trait: { folderId }, actionTarget };
    return dragOnto(target, startDrag(button('Mails').element()));
  }
  function dropMails(rows: { mailId: string }[], folderId: string, target: Element) {
    return drop({ type: 'mail', ids: rows.map(({ mailId }) => mailId) }, folderId, target);
  }
  return { view: <MailSource />, drop, dropMails };
}

describe('browsing', () => {
  it('is a tree that works by keyboard, with one tab stop', async () => {
    const { targets } = await renderSidebar();
    const faults = await findAccessibilityFaults(page.getByRole('navigation').element());
    expect(faults).toEqual([]);
    // Puts the focus on a button before the tree, so that one Tab has to enter it. The tree's only
    // tab stop is then Inbox.
    button('Mail merge').element().focus();
    await userEvent.keyboard('{Tab}');
    expect(focusedLabel()).toBe('Inbox');

    // The letter jumps to Projects, the arrows unfold it and go on to its first child, and Enter
    // opens that child, Quay 4.
    await userEvent.keyboard('p{ArrowRight}{ArrowRight}{Enter}');
    expect(targets).toEqual([{ type: 'folder', id: folderIds.quay }]);
    await expect.element(item('Quay 4')).toHaveAttribute('aria-selected', 'true');
    expect(document.querySelectorAll('[data-current][role="treeitem"]')).toHaveLength(1);
    expect(document.querySelectorAll('[role="treeitem"][tabindex="0"]')).toHaveLength(1);

    // Going left leads back to the parent and folds it, so the focus ends on Projects and the row
    // of Quay 4 is gone.
    await userEvent.keyboard('{ArrowLeft}{ArrowLeft}{ArrowLeft}');
    expect(focusedLabel()).toBe('Projects');
    await expect.element(item('Quay 4')).not.toBeInTheDocument();

    // Shift+F10 is the usual key combination for a context menu. Escape must give the focus back
    // to the row and not drop it on the page.
    await userEvent.keyboard('{Shift>}{F10}{/Shift}');
    await poll(() => document.activeElement?.closest('[role="menu"]')).toBeTruthy();
    await userEvent.keyboard('{Escape}');
    await poll(focusedLabel).toBe('Projects');
  });

  it('shows pushed mail as a dot on all ancestors, until its folder is opened', async () => {
    const { backend } = await renderSidebar();
    await open('Projects', 'Quay 4');
    await receiveMails(backend, { folderId: folderIds.permits });
    // Crane 7 is the counter-check: it lies beside Quay 4 and not above Permits, so it must stay
    // without a dot.
    await poll(() => ['Projects', 'Quay 4', 'Permits', 'Crane 7'].filter(hasDot)).toEqual([
      'Projects',
      'Quay 4',
      'Permits',
    ]);
    await open('Permits');
    // The ancestors had their dots only because of Permits, so these go with it although no mail
    // of their own was opened.
    await poll(() => ['Projects', 'Quay 4', 'Permits'].filter(hasDot)).toEqual([]);
  });

  it('tells from the start which collapsed folder hides unread mail', async () => {
    const backend = await connectTestBackend({ accounts: [sampleEmail] });
    // The mail is there before the sidebar is rendered, so the marks have to come from the first
    // load and not from a push.
    for (const folderId of [folderIds.permits, folderIds.invoices])
      await receiveMails(backend, { folderId });
    await renderSidebar({ backend });
    const marked = () =>
      [...document.querySelectorAll('[data-testid="unread-below"]')].map(
        (dot) => dot.closest('[role="treeitem"]')?.ariaLabel,
      );
    // Invoices has unread mail of its own but is not marked: the mark is only for mail in folders
    // that are out of sight. With each folder unfolded it moves down a level, from Projects to
    // Quay 4, and it disappears once the row of Permits itself is visible.
    await poll(marked).toEqual(['Projects']);
    await expect.element(item('Projects')).toHaveAccessibleDescription(/Unread mail in subfolders/);
    await open('Projects');
    await poll(marked).toEqual(['Quay 4']);
    await open('Quay 4');
    await poll(marked).toEqual([]);
  });

  it('disables the load tip’s button while it retries', async () => {
    // Keeps the retry pending for as long as the test needs to look at the disabled button.
    const retry = Promise.withResolvers<void>();
    const error = { code: 'OFFLINE', reason: '' };
    await renderFeature(<NavigationLoadTip error={error} onRetry={() => retry.promise} />);
    await button('Retry').click();
    await expect.element(button('Retry')).toBeDisabled();
    retry.resolve();
    await expect.element(button('Retry')).toBeEnabled();
  });
});

describe('arranging', () => {
  it('moves, renames, sorts, fills and empties a folder, and the service agrees', async () => {
    const mails = createMailSource();
    const { backend } = await renderSidebar({}, mails.view);
    // Looks the folder up by its id, since the test goes on to change its name and its parent.
    const onService = async () =>
      (await readNavigation(backend)).folders.find(({ id }) => id === folderIds.invoices);

    await userEvent.dragAndDrop(rowOf('Invoices'), rowOf('Projects'));
    await poll(onService).toMatchObject({ parentId: folderIds.projects });
    await open('Projects');
    await poll(() => childLabels('Projects')).toEqual(['Quay 4', 'Crane 7', 'Invoices']);

    await choose('Invoices', 'Rename');
    await poll(focusedLabel).toBe('Folder name');
    // Crane 7 is now a sibling, so the name is refused. The editor has to stay open with its
    // field, because the next name goes into the same one.
    await userEvent.keyboard('Crane 7{Enter}');
    await expect.element(page.getByText(/already exists here/)).toBeVisible();
    await nameField().fill('Bills');
    await userEvent.keyboard('{Enter}');
    await poll(onService).toMatchObject({ name: 'Bills' });
    await poll(focusedLabel).toBe('Bills');

    // The command is in the menu of a child but orders the whole level, so all three subfolders of
    // Projects change places. Moving Bills down afterwards swaps it with Crane 7 only.
    await choose('Bills', 'Sort folders', 'A to Z');
    await poll(() => childLabels('Projects')).toEqual(['Bills', 'Crane 7', 'Quay 4']);
    await choose('Bills', 'Move down');
    await poll(() => childLabels('Projects')).toEqual(['Crane 7', 'Bills', 'Quay 4']);

    const { rows, findIn } = await receiveMails(backend, { count: 3 });
    // Drafts takes no mail from the inbox, whose id is 2. The same rows then go to Bills, which
    // shows that the refusal came from the target and not from the drag.
    expect(mails.dropMails(rows, '2', rowOf('Drafts'))).toBe(false);
    expect(mails.dropMails(rows, '2', rowOf('Bills'))).toBe(true);
    // Bills is still the folder with the id of Invoices: a rename leaves the id as it was.
    await poll(() => findIn(folderIds.invoices)).toHaveLength(3);

    await choose('Bills', 'Empty folder');
    await button('Empty folder').click();
    await poll(onService).toMatchObject({ total: 0 });

    await choose('Bills', 'Move folder', 'To the top level');
    await poll(onService).toMatchObject({ parentId: '' });
  });

  it.each(['Empty folder', 'Delete folder'])(
    '"%s" spares a mail that is still on its way to another folder',
    async (command) => {
      const mails = createMailSource();
      const { backend } = await renderSidebar({}, mails.view);
      const { invoices, crane } = folderIds;
      const { rows, findIn } = await receiveMails(backend, { count: 2, folderId: crane });
      // The hold comes before the drop, so the move is certain to be pending when the folder is
      // emptied or deleted. Only the first of the two mails is moved.
      const moveFirst = async () => {
        await backend.control.hold({ request: 'MailOperateMails' });
        mails.dropMails(rows.slice(0, 1), crane, rowOf('Invoices'));
      };
      const empty = async () => {
        await choose('Crane 7', command);
        await button(command).click();
      };
      await open('Projects');
      // In the first round the move fails after the user has already confirmed the command. The
      // mail then belongs to Crane 7 again, so the command has to give up with a message, and both
      // mails must still be there.
      await backend.control.failNext({ request: 'MailOperateMails', failure: { status: 403 } });
      await moveFirst();
      await empty();
      await backend.control.release({ request: 'MailOperateMails' });
      await expect.element(page.getByText(/^Couldn't (?:empty|delete) the folder/)).toBeVisible();
      expect(await findIn(crane)).toHaveLength(2);

      // The failure was for one request only, so this time the move succeeds. The moved mail must
      // arrive in Invoices, and only the one left behind goes to folder 6.
      await moveFirst();
      await empty();
      await backend.control.release({ request: 'MailOperateMails' });
      await poll(() => findIn('6')).toHaveLength(1);
      expect(await findIn(invoices)).toHaveLength(1);
    },
  );

  it('"Empty folder" spares mails that leave it after "Retry"', async () => {
    const mails = createMailSource();
    const { backend } = await renderSidebar({}, mails.view);
    const { invoices, crane } = folderIds;
    const { rows, findIn } = await receiveMails(backend, { count: 20, folderId: crane });
    await open('Projects');
    // The first attempt fails at once, and the hold is set only after that. It therefore catches
    // the second attempt, which is still pending when the user empties the folder.
    await backend.control.failNext({ request: 'MailOperateMails', failure: { status: 500 } });
    mails.dropMails(rows, crane, rowOf('Invoices'));
    await expect.element(button('Retry')).toBeVisible();
    await backend.control.hold({ request: 'MailOperateMails' });
    await button('Retry').click();
    await choose('Crane 7', 'Empty folder');
    await button('Empty folder').click();
    await backend.control.release({ request: 'MailOperateMails' });
    await expect.element(page.getByText('The folder is being emptied')).toBeVisible();
    // All twenty have to be in Invoices; a mail that was emptied along with the folder would be
    // missing here.
    expect(await findIn(invoices)).toHaveLength(20);
  });

  it('shows the service’s unread counts after a mix of commands', async () => {
    const mails = createMailSource();
    const { backend } = await renderSidebar({}, mails.view);
    await open('Projects');
    const { rows } = await receiveMails(backend, { count: 4 });
    await poll(() => item('Crane 7').query()).not.toBeNull();
    // Two of the four inbox mails go to Projects and two to Deleted, which changes the counts of
    // several folders before the two commands for marking come on top.
    mails.dropMails(rows.slice(0, 2), '2', rowOf('Projects'));
    await poll(() => listOnService(backend, { folderId: folderIds.projects })).toHaveLength(2);
    mails.dropMails(rows.slice(2), '2', rowOf('Deleted'));
    await choose('Quay 4', 'Mark all mail', 'Mark as unread');
    await poll(async () =>
      (await listOnService(backend, { folderId: folderIds.quay })).some(({ read }) => read),
    ).toBe(false);
    await choose('Crane 7', 'Mark all as read');
    await poll(async () =>
      (await listOnService(backend, { folderId: folderIds.crane })).every(({ read }) => read),
    ).toBe(true);

    const { folders } = await readNavigation(backend);
    const ids = ['2', folderIds.projects, folderIds.quay, folderIds.crane];
    // The numbers come from the service and are not written down here. What matters is that the
    // sidebar, which shows changes before they are confirmed, ends up with the same ones.
    const expected = ids.map((id) => folders.find((folder) => folder.id === id)?.unread);
    // The description starts with the count, so parsing stops at the first word after it. Without
    // a number the result is `NaN`, which becomes 0. A folder may also have a row among the
    // favourites, which comes first, so `last()` takes the one in the folder tree.
    const readCount = (name: string) =>
      Number.parseInt(item(name).last().element().ariaDescription ?? '', 10) || 0;
    await poll(() => ['Inbox', 'Projects', 'Quay 4', 'Crane 7'].map(readCount)).toEqual(expected);
  });

  it('keeps a reopened editor when the earlier rename’s response arrives', async () => {
    const { backend } = await renderSidebar();
    await backend.control.hold({ request: 'NavigateRenameFolder' });
    await open('Invoices');
    await userEvent.keyboard('{F2}');
    await nameField().fill('Bills');
    // Enter sends the rename, which the backend holds. Escape then closes the editor but does not
    // take the request back.
    await userEvent.keyboard('{Enter}{Escape}');
    await poll(focusedLabel).toBe('Invoices');
    await userEvent.keyboard('{F2}');
    await nameField().fill('Second try');
    await backend.control.release({ request: 'NavigateRenameFolder' });
    // The row takes the name from the late response, while the editor, opened again in the
    // meantime, must keep the text that was typed into it.
    await expect.element(item('Bills')).toBeVisible();
    expect(nameField().element()).toHaveValue('Second try');
  });

  it('creates a subfolder, makes it a favourite and deletes it', async () => {
    const { backend, targets } = await renderSidebar();
    await choose('Invoices', 'New subfolder');
    await expect.element(page.getByRole('textbox', { name: 'Name' })).toHaveFocus();
    await userEvent.keyboard('Disputed{Enter}');
    await poll(() => childLabels('Invoices')).toEqual(['Paid', 'Disputed']);
    // The dialog was opened from the menu of Invoices, so the focus returns to that row and does
    // not move to the new folder.
    await poll(focusedLabel).toBe('Invoices');

    await userEvent.hover(rowOf('Disputed'));
    // The second click of a double click must not count as one on the row. No target may be
    // recorded, which would mean that the folder had been opened.
    await item('Disputed').getByRole('button', { name: 'Add to favourites' }).dblClick();
    await poll(() => childLabels('Favourites').at(-1)).toBe('Disputed');
    expect(targets).toEqual([]);
    // The folder now has two rows, and the first is the one among the favourites. "Move up" there
    // changes the order of the favourites, from last place to last but one.
    await choose(item('Disputed').first(), 'Move up');
    await poll(() => childLabels('Favourites').at(-2)).toBe('Disputed');

    await choose(item('Disputed').first(), 'Delete folder');
    // The service deletes it, but the response gets lost.
    await backend.control.failNext({ request: 'NavigateRemoveFolder', failure: 'badGateway' });
    await button('Delete folder').click();
    // Both rows have to go, the favourite and the folder, although the client was told that the
    // request had failed.
    await poll(() => item('Disputed').all()).toHaveLength(0);
  });

  it('removes one favourite after the other by quick clicks on the same spot', async () => {
    await renderSidebar();
    for (const name of ['Projects', 'Invoices']) {
      await userEvent.hover(rowOf(name));
      await item(name).getByRole('button', { name: 'Add to favourites' }).click();
    }
    await poll(() => childLabels('Favourites').slice(-2)).toEqual(['Projects', 'Invoices']);
    // A locator looks its element up anew at each use, so this one finds the button of whichever
    // favourite is under the pointer.
    const remove = item('Favourites').getByRole('button', { name: 'Remove from favourites' });
    for (const [index, name] of ['Projects', 'Invoices'].entries()) {
      await userEvent.hover(rowOf(item(name, item('Favourites'))));
      await expect.element(remove).toBeVisible();
      // Browsers count quick clicks on one spot in `detail`, so the second arrives with 2, like
      // the end of a double click. It still has to remove the next favourite, hence the hand-made
      // event with that count.
      const init = { detail: index + 1, bubbles: true };
      remove.element().dispatchEvent(new MouseEvent('click', init));
      await poll(() => childLabels('Favourites')).not.toContain(name);
    }
  });

  it('imports .eml files into the folder whose menu was used', async () => {
    const { backend } = await renderSidebar();
    // A headless browser would cancel the file dialog at once.
    const keepDialogShut = (event: Event) =>
      event.target instanceof HTMLInputElement && event.preventDefault();
    // In place for this one command only. The file input stays in the document without its dialog,
    // and the upload below gives it the file directly.
    document.addEventListener('click', keepDialogShut);
    await choose('Projects', 'Import');
    document.removeEventListener('click', keepDialogShut);
    const input = document.querySelector('input[type="file"]');
    if (!input) throw new Error('No file dialog was opened.');
    const eml = 'From: a@b.example\r\nSubject: Imported\r\n\r\nHello';
    await userEvent.upload(input, new File([eml], 'one.eml'));
    await button('OK').click();
    // The file must land in Projects, whose menu was used, and not in whichever folder is
    // selected.
    await poll(() => listOnService(backend, { folderId: folderIds.projects })).toHaveLength(1);
  });
});

describe('tags', () => {
  it('creates, renames, recolours and deletes a tag', async () => {
    const { backend } = await renderSidebar();
    // New tags are added at the end. After the deletion the last one is therefore Safety again,
    // which was there before the test.
    const newest = async () => (await readNavigation(backend)).tags.at(-1);
    const tagName = page.getByRole('textbox', { name: 'Tag name' });
    await button('New tag').click();
    await expect.element(tagName).toHaveFocus();
    await userEvent.keyboard('Tides');
    // Makes sure that the typed name has reached the field before the click that creates the tag.
    await expect.element(tagName).toHaveValue('Tides');
    await button('Create tag').click();
    await expect.element(item('Tides')).toBeVisible();

    await choose('Tides', 'Rename');
    await page.getByRole('textbox', { name: 'Name' }).fill('Weather');
    await button('Save').click();
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
    await choose('Weather', 'Colour', '#e53935');
    await poll(newest).toMatchObject({ name: 'Weather', color: '#e53935' });

    await choose('Weather', 'Delete tag');
    await button('Delete tag').click();
    await poll(newest).toMatchObject({ name: 'Safety' });
  });

  it.each([
    { name: 'New folder', label: 'Name' },
    { name: 'New tag', label: 'Tag name' },
  ])('“$name”: a click on the heading leaves the caret in the name', async ({ name, label }) => {
    await renderSidebar();
    await button(name).click();
    // Has to be exact, since "Name" is also a part of "Tag name".
    const field = page.getByRole('textbox', { name: label, exact: true });
    await expect.element(field).toHaveFocus();
    // Leaves the caret between T and d. The letter typed after the click makes "Tide" only if the
    // field has kept both the focus and the caret: at the end it would give "Tdei".
    await userEvent.keyboard('Tde{ArrowLeft}{ArrowLeft}');
    // The button that opened the panel has the same text as the heading, which comes later in the
    // document.
    await page.getByText(name, { exact: true }).last().click();
    await userEvent.keyboard('i');
    await expect.element(field).toHaveValue('Tide');
  });

  it('leaves the focus where the user has moved it while a tag is created', async () => {
    const { backend } = await renderSidebar({}, <input aria-label="Elsewhere" />);
    await backend.control.hold({ request: 'NavigateCreateTag' });
    await button('New tag').click();
    await page.getByRole('textbox', { name: 'Tag name' }).fill('Tides');
    // The panel closes with its text, so it takes none until then.
    await userEvent.keyboard('{Enter} and streams');
    // The words typed after Enter must not be in the field: the request already carries "Tides",
    // and anything added now would be lost when the panel closes.
    await expect.element(page.getByRole('textbox', { name: 'Tag name' })).toHaveValue('Tides');
    page.getByRole('textbox', { name: 'Elsewhere' }).element().focus();
    // The panel closes only on the response. At that moment it must not pull the focus back to
    // itself or to its button, because the user is already in another field.
    await backend.control.release({ request: 'NavigateCreateTag' });
    await expect.element(item('Tides')).toBeVisible();
    await expect.element(page.getByRole('textbox', { name: 'Tag name' })).not.toBeInTheDocument();
    await expect.element(page.getByRole('textbox', { name: 'Elsewhere' })).toHaveFocus();
  });

  it('neither offers nor requests smart tags unless the host has them', async () => {
    const { backend } = await renderSidebar({ features: { enableSmartTags: false } });
    await button('New tag').click();
    await page.getByRole('textbox', { name: 'Tag name' }).fill('Tides');
    await expect.element(button('Create tag')).toBeVisible();
    expect(button('Create and tag mail automatically').query()).toBeNull();

    await button('Add a favourite').click();
    // No folder or tag has this name. With smart tags on, the search would offer to create one
    // from the text; here it may only say that nothing was found.
    await page.getByPlaceholder('Search folders and tags').fill('Tides');
    await expect.element(page.getByText('No folder or tag found')).toBeVisible();
    expect(page.getByText(/New smart tag/).query()).toBeNull();
    const requests = await backend.control.countRequests({});
    // The counts have an entry only for requests that were made, so `undefined` means that none
    // was sent. Hiding the buttons alone would not be enough.
    expect(requests.NavigateGetSystemTags).toBeUndefined();
    expect(requests.NavigateGetIntelligentTagSuggestions).toBeUndefined();
  });

  it('tags and flags mail that is dropped on a tag or a flag', async () => {
    const mails = createMailSource();
    const { backend } = await renderSidebar({}, mails.view);
    const { rows, findIn } = await receiveMails(backend);
    const safety = (await readNavigation(backend)).tags.find(({ name }) => name === 'Safety');
    // Reads the mail from the inbox each time, so it also shows that a drop on a tag leaves the
    // mail in its folder.
    const readTags = async () => (await findIn('2'))[0]?.tagList;
    mails.dropMails(rows, '2', rowOf('Safety'));
    await poll(readTags).toEqual([safety?.id]);
    mails.dropMails(
      rows,
      '2',
      rowOf(item('Favourites').getByRole('treeitem', { name: /^Follow/ })),
    );
    // The flag is the tag with id 1 and joins the tag set before instead of replacing it. The
    // order of the two does not matter.
    await poll(readTags).toEqual(expect.arrayContaining([safety?.id, '1']));
  });

  it('writes a smart tag’s rule, and proposes a preview before saving it', async () => {
    const { backend } = await renderSidebar({ features: { enableSmartTags: true } });
    await receiveMails(backend, { count: 2 });
    await button('New tag').click();
    await page.getByRole('textbox', { name: 'Tag name' }).fill('Offer');
    await button('Create and tag mail automatically').click();
    const rule = page.getByRole('textbox', { name: 'Which mail gets this tag?' });
    // The service writes a rule from the tag's name as soon as the user enters the empty field.
    await rule.click();
    await expect.element(rule).toHaveValue('Mail about Offer');

    // The first click creates nothing yet and only proposes a preview in a tooltip. The tag must
    // be absent until the second click, even after the preview has listed the two matching mails.
    await button('Create').click();
    await page.getByRole('tooltip').getByRole('button', { name: 'Preview' }).click();
    const samples = page.getByRole('list', { name: 'Matching mail' });
    await poll(() => samples.getByText('offers@deals.example').all()).toHaveLength(2);
    expect(item('Offer').query()).toBeNull();
    await button('Create').click();
    await poll(() => item('Offer').query()?.ariaDescription).toMatch(/\d+ unread/);
  });

  it('replaces a rule that the service has just written with what the user types', async () => {
    const { backend } = await renderSidebar({ features: { enableSmartTags: true } });
    const request = 'NavigateWriteSmartTagRule';
    await backend.control.hold({ request });
    await button('New tag').click();
    await page.getByRole('textbox', { name: 'Tag name' }).fill('Tides');
    await button('Create and tag mail automatically').click();
    const rule = page.getByRole('textbox', { name: 'Which mail gets this tag?' });
    await rule.click();
    await backend.control.release({ request });
    await expect.element(rule).toHaveValue('Mail about Tides');
    // The caret is in the field and nothing was selected by hand, yet typing must replace the
    // proposed rule. Added to it, the value would start with "Mail about Tides".
    await userEvent.keyboard('Tide tables');
    await expect.element(rule).toHaveValue('Tide tables');
  });

  it('prefers a rule that a slow backup brings back to one that the service has written', async () => {
    const features = { enableSmartTags: true };
    const rule = page.getByRole('textbox', { name: 'Which mail gets this tag?' });
    async function startTag() {
      await button('New tag').click();
      await page.getByRole('textbox', { name: 'Tag name' }).fill('Tides');
      await button('Create and tag mail automatically').click();
      await rule.click();
      await expect.element(rule).toHaveValue('Mail about Tides');
    }
    const { backend, sdk, close } = await renderSidebar({ features });
    await startTag();
    await userEvent.keyboard('Tide tables');
    // Closing any earlier could lose the text, as the backup is written some time after typing.
    // The close without a save then plays the sudden end.
    await whenFormsKept(sdk, [{ aiDescription: 'Tide tables' }]);
    close();

    const next = await renderSidebar({ features, backend });
    // Delays the backup, so that the service's rule is certain to be in the field first, which
    // `startTag` waits for. The user's own words must then replace it.
    const releaseReads = await holdFormReads(next.sdk);
    await startTag();
    releaseReads();
    await expect.element(rule).toHaveValue('Tide tables');
  });

  it('brings back the rule of a smart tag after a sudden end, for that tag only', async () => {
    const features = { enableSmartTags: true };
    const rule = page.getByRole('textbox', { name: 'Which mail gets this tag?' });
    async function startTag(name: string) {
      await button('New tag').click();
      await page.getByRole('textbox', { name: 'Tag name' }).fill(name);
      await button('Create and tag mail automatically').click();
      await expect.element(rule).toBeVisible();
    }
    const { backend, sdk, close } = await renderSidebar({ features });
    await startTag('Offer');
    await rule.fill('Offers of crane makers');
    await whenFormsKept(sdk, [{ aiDescription: 'Offers of crane makers' }]);
    close();

    const next = await renderSidebar({ features, backend });
    // A tag with another name must not get the rule kept for Offer. Its own rule is kept beside
    // it, which makes two forms, whatever they contain.
    await startTag('Tides');
    await rule.fill('Tide tables');
    await whenFormsKept(next.sdk, [{}, {}]);
    // With a rule typed in, Escape does not close the form at once but asks first, and "Keep
    // editing" returns to the unchanged text.
    await userEvent.keyboard('{Escape}');
    await button('Keep editing').click();
    await expect.element(rule).toHaveValue('Tide tables');
    await button('Cancel').click();
    // Discards the form of Tides only: the next step still finds the rule of Offer. Once that is
    // discarded too, nothing may be kept any more.
    await button('Discard').click();
    await startTag('Offer');
    await expect.element(rule).toHaveValue('Offers of crane makers');
    await button('Cancel').click();
    await button('Discard').click();
    await whenFormsKept(next.sdk, []);
  });

  it('keeps the rule of a new favourite when the user clicks elsewhere, and after a sudden end', async () => {
    const features = { enableSmartTags: true };
    const { backend, sdk, close } = await renderSidebar({ features });
    await button('Add a favourite').click();
    await page.getByRole('searchbox').fill('Cranes');
    await button('New smart tag “Cranes”').click();
    const rule = page.getByRole('textbox', { name: 'Which mail gets this tag?' });
    await rule.fill('Offers of crane makers');
    // A click outside closes the panel without asking, so the text must not be lost. It comes back
    // even under "New tag", although it was begun as a favourite.
    await userEvent.click(rowOf('Invoices'));
    await button('New tag').click();
    await expect.element(rule).toHaveValue('Offers of crane makers');
    await whenFormsKept(sdk, [{ tagName: 'Cranes', description: 'Offers of crane makers' }]);
    close();

    const next = await renderSidebar({ features, backend });
    await button('Add a favourite').click();
    await expect.element(rule).toHaveValue('Offers of crane makers');
    // Cancelling is a decision, unlike a click elsewhere, so it also removes the backup. Opened
    // again, the panel starts afresh, and a click outside then simply closes it.
    await button('Cancel').click();
    await expect.element(rule).not.toBeInTheDocument();
    await whenFormsKept(next.sdk, []);
    await button('Add a favourite').click();
    await userEvent.click(rowOf('Invoices'));
    await expect.element(page.getByText('Meetings')).not.toBeInTheDocument();
  });

  it('keeps the rule of a new favourite for later if the user searches before it is back', async () => {
    const features = { enableSmartTags: true };
    const rule = page.getByRole('textbox', { name: 'Which mail gets this tag?' });
    const { backend, sdk, close } = await renderSidebar({ features });
    await button('Add a favourite').click();
    await page.getByRole('searchbox').fill('Cranes');
    await button('New smart tag “Cranes”').click();
    await rule.fill('Offers of crane makers');
    await whenFormsKept(sdk, [{ tagName: 'Cranes' }]);
    close();

    const next = await renderSidebar({ features, backend });
    const releaseReads = await holdFormReads(next.sdk);
    await button('Add a favourite').click();
    // The user starts to search while the backup is still being read. When it arrives between the
    // two halves of the word, it must not put the form in place of the search field.
    await userEvent.keyboard('Inv');
    releaseReads();
    await userEvent.keyboard('oices');
    await expect.element(page.getByRole('searchbox')).toHaveValue('Invoices');
    await userEvent.click(rowOf('Invoices'));
    await expect.element(page.getByRole('searchbox')).not.toBeInTheDocument();
    // The backup was set aside and not thrown away, so it appears the next time the panel is
    // opened.
    await button('Add a favourite').click();
    await expect.element(rule).toHaveValue('Offers of crane makers');
  });

  it('adds a suggested smart tag to the favourites only with the user’s consent', async () => {
    // The answers to the two questions for consent, taken from the front: first no, then yes.
    const consents = [false, true];
    const confirmBeforeAi = async () => ({ isConfirmed: consents.shift() ?? false });
    const { backend } = await renderSidebar({
      features: { enableSmartTags: true, confirmBeforeAi },
    });
    await button('Add a favourite').click();
    await button('Meetings').click();
    // One answer is left, so the first question has been asked and refused. Only now does it mean
    // anything that no smart tag exists.
    await poll(() => consents).toEqual([true]);
    expect((await readNavigation(backend)).tags.some(({ ai }) => ai)).toBe(false);
    await button('Meetings').click();
    await poll(() => childLabels('Favourites').at(-1)).toBe('Meetings');
  });
});

describe('with two accounts', () => {
  // Each tree is named after its account's address, and the tests use that to tell apart folders
  // that both accounts have.
  const own = page.getByRole('tree', { name: sampleEmail });
  const other = page.getByRole('tree', { name: colleagueEmail });

  async function renderBoth(beside?: ReactNode) {
    const backend = await connectTestBackend({ accounts: [sampleEmail, colleagueEmail] });
    // These get the same ids as the sample account's first folders.
    for (const name of ['Rota', 'Leave', 'Training']) {
      await backend.requestAs(colleagueEmail, 'NavigateCreateFolder', { name, parentId: '' });
    }
    const sidebar = await renderSidebar({ backend }, beside);
    // Waits for the last folder created, so that the other account's tree has its rows before a
    // test goes on.
    await expect.element(item('Training', other)).toBeVisible();
    return sidebar;
  }

  it('selects in one tree only, and counts each account’s unread mail', async () => {
    const { backend, targets } = await renderBoth();
    await userEvent.click(rowOf(item('Rota', other)));
    // The id alone would also fit a folder in the first account, so the target has to name the
    // account. For the same reason the first tree must show no current row.
    expect(targets).toEqual([{ type: 'folder', id: '101', accountId: expect.any(String) }]);
    await expect.element(item('Rota', other)).toHaveAttribute('aria-selected', 'true');
    expect(own.element().querySelector('[data-current]')).toBeNull();

    const row = button(colleagueEmail);
    const readCount = () => Number.parseInt(row.element().ariaDescription ?? '0', 10);
    // Only the difference counts, so the test does not depend on how much unread mail the account
    // starts with.
    const before = readCount();
    await row.click();
    await backend.control.receiveMail({
      email: colleagueEmail,
      from: { email: 'pilot@harbour.example' },
      subject: 'Tide table',
    });
    await poll(readCount).toBe(before + 1);
  });

  it('offers the approvals only in the account that has mail to review', async () => {
    const { backend } = await renderBoth();
    await expect.element(item('Mail approval', own)).toBeVisible();
    const countQueries = async () =>
      (await backend.control.countRequests({})).MailQueryAuditMailList;
    // Waits until the queries have been made before it checks that the entry is absent. Otherwise
    // the check could pass merely because the answer was not there yet.
    await poll(countQueries).toBe(3);
    expect(item('Mail approval', other).query()).toBeNull();
  });

  it('refuses the other mailbox’s mail and folders, even after a drag that never ended', async () => {
    const mails = createMailSource();
    const { backend } = await renderBoth(mails.view);
    const { rows } = await receiveMails(backend);
    expect(mails.dropMails(rows, '2', rowOf(item('Rota', other)))).toBe(false);

    // Both drags start before either is dropped, and neither ends. The foreign folder must not
    // pass for the own one whose drag began after it.
    const foreign = startDrag(rowOf(item('Training', other)));
    const stale = startDrag(rowOf(item('Invoices', own)));
    expect(dragOnto(rowOf(item('Projects', own)), foreign)).toBe(false);
    // The own folder is refused as well at this point, since its drag was overtaken by the other
    // drop. A new drag of the same folder works at once, so nothing is left behind that would
    // block it.
    expect(dragOnto(rowOf(item('Projects', own)), stale)).toBe(false);
    const fresh = startDrag(rowOf(item('Invoices', own)));
    expect(dragOnto(rowOf(item('Projects', own)), fresh)).toBe(true);
  });
});
