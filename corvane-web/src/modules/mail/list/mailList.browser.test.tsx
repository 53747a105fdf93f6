/*
 * Uses the rendered mail list as a person would, by click, key and scrolling, while the tests
 * delay, hold or refuse the requests behind it. A test renders a tab, acts, and waits until rows,
 * ticks and the open item agree, because pushes and responses come in their own time. Holding a
 * request keeps a deletion or move unfinished, so that the test can act meanwhile; it has to
 * release the request before it can expect the outcome. Rows are told apart by subject: "Mail 0"
 * is the newest of the prepared mails, and received ones are put above it unless they are dated
 * earlier.
 */
import { MailItemType } from 'corvane-interface';
import { unwrap } from 'corvane-testing/browser';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { describe, expect, it, onTestFinished } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { encodeDetailIdPath } from '../routes/index.ts';
import { listOnService } from '../testing/mailbox.ts';
import {
  renderMailTab,
  row,
  rows,
  rowsInView,
  subjects,
  viewport,
  waitFor,
  whenPushesEnd,
} from './testing/renderMailTab.tsx';

type Options = NonNullable<Parameters<typeof renderMailTab>[0]>;

const byDate = { mailListDefaultSortByDateDesc: true, sessionListDefaultSortByDateDesc: true };
const conversations = { sessionMode: true };
const scrollingModes: [string, Options][] = [
  ['mails', {}],
  ['conversations', { userSetting: conversations }],
  ['mails by date', { features: byDate }],
  ['conversations by date', { features: byDate, userSetting: conversations }],
];
/**
 * Adds the two modes that the scrolling tests leave out: a sorted list and numbered pages.
 */
const allModes: [string, Options][] = [
  ...scrollingModes,
  ['sorted mails', { route: { sortByValue: 'date', sortOrderValue: 'desc' } }],
  ['pages of mails', { settings: { mailListPageSizeV2: 20 } }],
];

const openSubjects = () => subjects('[aria-current="true"]');
const tickedSubjects = () => subjects('[data-checked="true"]');
const button = (name: string) => page.getByRole('button', { name, exact: true });
const serverError = { status: 500 };

describe.each(allModes)('%s', (_name, options) => {
  it('opens by click and by key, and moves on after deleting two ticked rows', async () => {
    const tab = await renderMailTab(options);
    await row('Mail 0').click();
    // The first row has none above it. If ArrowUp wrapped round or closed the mail, ArrowDown
    // would not end at "Mail 1".
    await userEvent.keyboard('{ArrowUp}{ArrowDown}');
    await waitFor(openSubjects).toEqual(['Mail 1']);
    // Among these modes, only those with conversations bring a userSetting, so its presence tells
    // which type to expect.
    expect(tab.getOpenItem().type).toBe(options.userSetting ? 'session' : 'mail');

    // A first Control click ticks the open row along with the clicked one, so the deletion takes
    // two.
    await row('Mail 2').click({ modifiers: ['Control'] });
    expect(tickedSubjects()).toEqual(['Mail 1', 'Mail 2']);
    await page.getByRole('toolbar').getByRole('button', { name: 'Delete' }).click();
    await waitFor(openSubjects).toEqual(['Mail 3']);
    await waitFor(() => subjects().slice(0, 3)).toEqual(['Mail 0', 'Mail 3', 'Mail 4']);
    expect(tickedSubjects()).toEqual([]);
  });

  it('deletes ten consecutive rows for ten quick presses of Delete', async () => {
    const { control } = await renderMailTab({ ...options, mails: 13 });
    await row('Mail 1').click();
    // Later presses come while earlier deletions are still waiting for their response. Each press
    // has to count from the next remaining row, so that ten of them take "Mail 1" to "Mail 10" and
    // none is lost or spent twice on the same row.
    await control.delay({ request: 'MailOperateMails', milliseconds: 40 });
    await userEvent.keyboard('{Delete}'.repeat(10));
    await waitFor(subjects).toEqual(['Mail 0', 'Mail 11', 'Mail 12']);
    expect(openSubjects()).toEqual(['Mail 11']);
  });
});

/**
 * Matches mails, mails by date, sorted mails and conversations. Conversations by date and pages of
 * mails are left out.
 */
const menuModes = allModes.filter(([name]) => /^(sorted )?mails|^conversations$/.test(name));

it.each(menuModes)('offers only what a restricted mail allows among %s', async (_name, options) => {
  const tab = await renderMailTab({ ...options, mails: 1 });
  const confidentiality = { confidentialMode: true, operationForbidden: true };
  await tab.receive('Salaries', { confidentiality });
  const entries = () =>
    page
      .getByRole('menuitem')
      .elements()
      .map((entry) => entry.textContent);
  await row('Salaries').click({ button: 'right' });
  // Waits for an entry that has to be there first. The check for a missing entry would also pass
  // on a menu that has not opened yet.
  await waitFor(entries).toContain('Reply');
  expect(entries()).not.toContain('Forward as attachment');
  await userEvent.keyboard('{Escape}');
  // The same list offers the entry for an ordinary mail, so its absence above comes from the
  // restriction and not from the mode.
  await row('Mail 0').click({ button: 'right' });
  await waitFor(entries).toContain('Forward as attachment');
});

describe('holding still', () => {
  it.each(scrollingModes)('keeps the rows in view of %s where they are', async (_name, options) => {
    const tab = await renderMailTab({ ...options, mails: 40 });
    await waitFor(subjects).toContain('Mail 1');
    // Scrolls far enough that "Mail 1" and "Mail 2" lie above the view. What arrives or leaves up
    // there would shift the rows in view if the offset did not make up for it.
    viewport().element().scrollTop = 1010;
    await waitFor(subjects).not.toContain('Mail 1');
    // An entry holds subject and position, as in "New at 0", so equal lists mean that no row has
    // moved by even a pixel that is shown there.
    const before = rowsInView();
    const scrollTop = () => viewport().element().scrollTop;

    await tab.receive('New 1');
    await tab.receive('New 2');
    // Two new rows of 78 above the view add 156, which takes the offset from 1010 to at least
    // 1166. The value actually reached is then the base for the deletion, which has to take off
    // exactly one row.
    await waitFor(scrollTop).toBeGreaterThanOrEqual(1010 + 2 * 78);
    expect(rowsInView()).toEqual(before);
    const withNewMail = scrollTop();
    await tab.deleteElsewhere(tab.mailIds[2]);
    await waitFor(scrollTop).toBe(withNewMail - 78);
    expect(rowsInView()).toEqual(before);
  });

  it('keeps a selection in place at the top of a short list, and offers the new mail', async () => {
    const tab = await renderMailTab({ mails: 3 });
    await row('Mail 1').click({ modifiers: ['Control'] });
    const before = rowsInView();
    await tab.receive('New');
    await waitFor(subjects).toContain('New');
    // The new mail is rendered, but outside the view, even though three rows are too few to
    // scroll. Only the button brings it to the top.
    expect([rowsInView(), tickedSubjects()]).toEqual([before, ['Mail 1']]);
    // "Mail 0" counts, too, if its push came only after the list.
    await page.getByRole('button', { name: /^[12] new/ }).click();
    await waitFor(() => rowsInView()[0]).toBe('New at 0');
  });

  it('moves no row from under a moving pointer, and shows new mail once that rests', async () => {
    const tab = await renderMailTab({ mails: 3 });
    await waitFor(subjects).toHaveLength(3);
    const before = rowsInView();
    const move = () =>
      viewport()
        .element()
        .dispatchEvent(new PointerEvent('pointermove', { bubbles: true }));
    move();
    // Repeats the event every 50 milliseconds, so that the pointer does not count as resting while
    // the new mail arrives.
    const moving = setInterval(move, 50);
    await tab.receive('New');
    await waitFor(subjects).toContain('New');
    expect(rowsInView()).toEqual(before);
    clearInterval(moving);
    // No further event is sent. The end of the movement alone has to let the new mail in.
    await waitFor(() => rowsInView()[0]).toBe('New at 0');
  });

  it('keeps a mail that was just read in the unread list, until a refresh', async () => {
    const tab = await renderMailTab({ mails: 3, route: { mailListFilterMode: 'unread' } });
    await waitFor(subjects).toHaveLength(3);
    // On a slow connection, the row must not wait for the service.
    await tab.control.hold({ request: 'MailOperateMails' });
    await viewport().getByRole('button', { name: 'Mark as read' }).nth(1).click();
    // The request is still held here, so the row shows its new state before the service has
    // answered.
    await waitFor(() => subjects('[data-unread="false"]')).toEqual(['Mail 1']);
    await tab.control.release({ request: 'MailOperateMails' });
    await tab.receive('New');
    // The arrival changes the list, but "Mail 1" keeps its place although it no longer fits the
    // filter. Only the refresh below drops it.
    await waitFor(subjects).toEqual(['New', 'Mail 0', 'Mail 1', 'Mail 2']);
    await button('List options').click();
    await page.getByRole('menuitem', { name: 'Refresh' }).click();
    await waitFor(subjects).toEqual(['New', 'Mail 0', 'Mail 2']);
  });

  it('marks as read by a double click, too', async () => {
    await renderMailTab({ mails: 3 });
    await waitFor(subjects).toHaveLength(3);
    // The second click lands on the same spot. It must neither turn the mail back to unread nor
    // mark a neighbour, so exactly one row changes.
    await viewport().getByRole('button', { name: 'Mark as read' }).nth(1).dblClick();
    await waitFor(() => subjects('[data-unread="false"]')).toEqual(['Mail 1']);
    await row('Mail 0').click({ modifiers: ['Control'] });
    await row('Mail 2').click({ modifiers: ['Control'] });
    // "Mail 1" is read already, and the two ticked rows make it three. A second click that undid
    // the first would leave only one.
    await page.getByRole('toolbar').getByRole('button', { name: 'Mark as read' }).dblClick();
    await waitFor(() => subjects('[data-unread="false"]')).toHaveLength(3);
  });

  it('requests the next page again when a background reload has cancelled it', async () => {
    const route = { mailListFilterMode: 'unread' };
    const { control, sdk } = await renderMailTab({
      mails: 120,
      route,
      beforeMount: whenPushesEnd,
    });
    await waitFor(subjects).toContain('Mail 0');
    const request = 'MailQueryMailList';
    // From here on no list request gets an answer, so the rows up to "Mail 79" have to come from
    // what was loaded before. Scrolling to the end asks for the next page, and the second update
    // replaces that request. "Mail 90" can appear only if the page is requested anew after the
    // release.
    await control.hold({ request });
    sdk.eventBus.emit('MailListForceUpdate', {});
    viewport().element().scrollTop = 100_000;
    await waitFor(subjects).toContain('Mail 79');
    sdk.eventBus.emit('MailListForceUpdate', {});
    await control.release({ request });
    await waitFor(subjects).toContain('Mail 90');
  });

  it('marks mail that the service itself sent, once it is read', async () => {
    const tab = await renderMailTab({ mails: 1 });
    const postmaster = { name: 'Mail service', email: 'Postmaster@northmere.example' };
    await tab.receive('Mailbox nearly full', { from: postmaster });
    await row('Mailbox nearly full').click();
    await expect.element(viewport().getByRole('img', { name: 'System mail' })).toBeVisible();
  });

  it('moves on from a row that leaves the list long before its deletion ends', async () => {
    const { control } = await renderMailTab({ mails: 8 });
    await row('Mail 1').click();
    // Pushes are faster than responses, and change the list more than once.
    await control.disturb({ seed: 1, longestDelayMs: 500, lossRate: 0 });
    // Each deletion is pressed as soon as the next mail is open, while responses to earlier ones
    // may take up to half a second more. Late changes to the list must not make the open mail skip
    // a row or jump back.
    for (const next of ['Mail 2', 'Mail 3', 'Mail 4', 'Mail 5']) {
      await userEvent.keyboard('{Delete}');
      await waitFor(openSubjects).toEqual([next]);
    }
  });

  it('leaves the row and drops waiting deletions when the service refuses', async () => {
    const { control } = await renderMailTab({ mails: 3 });
    await row('Mail 0').click({ modifiers: ['Control'] });
    const opacity = () => Number(getComputedStyle(rows()[0] ?? document.body).opacity);
    // Together with the hold below, this makes the request wait first and fail when it is
    // released. The second Delete is therefore pressed while the first is still undecided.
    await control.failNext({ request: 'MailOperateMails', failure: serverError });
    await control.hold({ request: 'MailOperateMails' });
    await userEvent.keyboard('{Delete}{Delete}');
    // A row on its way out is dimmed. It has to return to full opacity after the refusal, with its
    // tick kept.
    await waitFor(opacity).toBeLessThan(1);
    await control.release({ request: 'MailOperateMails' });
    await expect.element(page.getByText(/error code/)).toBeVisible();
    await waitFor(opacity).toBe(1);
    expect([subjects().length, tickedSubjects()]).toEqual([3, ['Mail 0']]);
    // The second deletion was dropped with the first one: it was never sent.
    expect((await control.countRequests({})).MailOperateMails).toBe(1);
  });
});

describe('rows', () => {
  // Two row layouts in two densities make four runs.
  const looks = [true, false].flatMap((enableMailListRowLayout) =>
    (['COMFORTABLE', 'COMPACT'] as const).map((mailPageDensity) => ({
      enableMailListRowLayout,
      mailPageDensity,
    })),
  );

  it.each(looks)('survive hostile mail in both layouts with %o', async (features) => {
    const tab = await renderMailTab({ mails: 1, features });
    await tab.receive('W'.repeat(10_000), { body: 'x'.repeat(5000), fileNames: ['a.pdf'] });
    await tab.receive('<b>bold</b>', {
      from: { name: '<img src=x>'.repeat(30), email: 'a@b.example' },
    });
    // Begins with the character that forces text to run from right to left, followed by long text
    // in such a script. It must neither leave its row nor disturb the other parts.
    await tab.receive('\u202eمرحبا بالعالم '.repeat(30), {
      from: { name: '\u202eשלום', email: 'c@d.example' },
    });
    await tab.receive('', { from: { email: '' } });
    await waitFor(subjects).toHaveLength(5);
    // The tags have to show up as plain text, and an empty subject is replaced by a placeholder.
    expect(subjects()).toEqual(expect.arrayContaining(['<b>bold</b>', '(no subject)']));
    await expect.element(row('(no sender)')).toBeVisible();

    for (const mailSplitModeV5 of ['vertical', 'none']) {
      tab.sdk.globalConfigSDK.updateUserSetting({ mailSplitModeV5 });
      // Rows lower than 50 pixels belong to the setting 'none'. The change has to arrive before
      // anything is measured, or the check would look at the former layout.
      await waitFor(() => (rows()[0]?.offsetHeight ?? 0) < 50).toBe(mailSplitModeV5 === 'none');
      // Collects the parts whose box sticks out of their row on any side. One entry is enough to
      // fail.
      const overflowing = rows().flatMap((one) => {
        const outer = one.getBoundingClientRect();
        return [...one.querySelectorAll('.text, .time, .marks')].filter((part) => {
          const { left, right, top, bottom } = part.getBoundingClientRect();
          return (
            left < outer.left || right > outer.right || top < outer.top || bottom > outer.bottom
          );
        });
      });
      expect(overflowing).toEqual([]);
    }
  });

  it('expands a conversation and opens it at one of its mails', async () => {
    const tab = await renderMailTab({ mails: 1, userSetting: conversations });
    // Dated half a second back, so that the reply is the newer mail of the two.
    const first = await tab.receive('Thread', {
      sessionId: 't',
      body: 'Opening words',
      date: Date.now() - 500,
    });
    await tab.receive('Re: Thread', { sessionId: 't', body: 'The reply' });
    await viewport().getByRole('button', { name: 'Expand, 2' }).click();
    await row('Opening words').click();
    // The item is the conversation, but it points to the older mail that was clicked, not to the
    // latest.
    expect(tab.getOpenItem()).toMatchObject({ type: 'session', locateMailId: first });
    await row('Mail 0').click();
    // One row for each of the two conversations is left, without those of the single mails.
    await waitFor(rows).toHaveLength(2);

    await tab.receive('Re: Thread', { sessionId: 't', from: { email: '' } });
    await tab.receive('Re: Thread', { sessionId: 't', from: { name: 'Bo', email: 'b@c.example' } });
    // The reply without a sender came in between, and must not leave a gap or a placeholder among
    // the names.
    await waitFor(() => rows()[0]?.textContent).toContain('Bo and Omar Benali');
  });

  it('opens the mail of a list that shows mails, although conversations are on', async () => {
    // The unread filter makes the list show mails, and what the list shows decides what opens, not
    // the user's setting alone.
    const route = { mailListFilterMode: 'unread' };
    const tab = await renderMailTab({ mails: 2, userSetting: conversations, route });
    await row('Mail 1').click();
    expect(tab.getOpenItem()).toMatchObject({ type: 'mail', id: tab.mailIds[1] });
  });

  it('loads an opened mail once, and ahead the first one and those next to the open one', async () => {
    const { control } = await renderMailTab({ mails: 9 });
    const countLoads = async () => (await control.countRequests({}))['/v1/mail/detail'];
    // The first mail is loaded ahead without a click. Opening "Mail 4" adds that mail and its
    // neighbours 3 and 5, which makes 4. Opening "Mail 5" finds it loaded already and adds only
    // "Mail 6", which makes 5. A second load of the same mail would raise the count.
    await waitFor(countLoads).toBe(1);
    await row('Mail 4').click();
    await waitFor(countLoads).toBe(4);
    await row('Mail 5').click();
    await waitFor(countLoads).toBe(5);
  });
});

describe('keyboard and selection', () => {
  it('reaches rows, ranges and commands without a pointer', async () => {
    const tab = await renderMailTab({ mails: 30 });
    await waitFor(subjects).toContain('Mail 0');
    await expect.element(viewport()).toHaveFocus();
    // No mail is open at first, so the first press goes to "Mail 0" and the twenty others lead to
    // "Mail 20".
    await userEvent.keyboard('{ArrowDown}'.repeat(21));
    await waitFor(openSubjects).toEqual(['Mail 20']);
    expect(rowsInView().at(-1)).toMatch(/^Mail 20/);

    // Without check boxes, a space by itself may belong to a word.
    await userEvent.keyboard(' ');
    expect(tickedSubjects()).toEqual([]);
    // Shift with ArrowUp ticks 20 and 19. The two plain presses only move the cursor to 17, past
    // 18, and the space then ticks 17, now that check boxes are there.
    await userEvent.keyboard('{Shift>}{ArrowUp}{/Shift}{ArrowUp}{ArrowUp} ');
    expect(tickedSubjects()).toEqual(['Mail 17', 'Mail 19', 'Mail 20']);
    await expect.element(page.getByText('3 selected')).toBeVisible();
    const current = document.querySelector<HTMLElement>('[data-cursor="true"]');
    // The focus itself stays on the list. A screen reader learns the current row from this id, so
    // it has to follow the cursor.
    expect(viewport().element().getAttribute('aria-activedescendant')).toBe(current?.id);
    await expect.element(current).toHaveAccessibleName(/^Selected\b.* Mail 17 /);
    expect(
      await findAccessibilityFaults(page.getByRole('region', { name: 'Tests' }).element()),
    ).toEqual([]);

    await userEvent.keyboard('{ContextMenu}');
    const focusedEntry = () => document.activeElement?.closest('[role="menuitem"]')?.textContent;
    await waitFor(focusedEntry).toBe('Forward as attachment');
    // How many entries come before it depends on which mails the reading pane has marked as read.
    while (focusedEntry() !== 'Mark as important') {
      // Waits after each press until another entry has the focus. Without that, the loop could
      // read the old entry again and press past the one it looks for.
      const entry = focusedEntry();
      await userEvent.keyboard('{ArrowDown}');
      await waitFor(focusedEntry).not.toBe(entry);
    }
    await userEvent.keyboard('{Enter}');
    // The command applies to all three ticked rows, not only to the one under the cursor.
    await waitFor(() => subjects(':has([aria-label="Important"])')).toHaveLength(3);
    await expect.element(viewport()).toHaveFocus();

    // Escape drops the ticks, and Enter then opens "Mail 20" in a tab: the open mail, not row 17
    // where the cursor was last.
    await userEvent.keyboard('{Escape}{Enter}');
    expect(tickedSubjects()).toEqual([]);
    expect(tab.tabController.tabInfos.at(-1)?.props).toMatchObject({ id: tab.mailIds[20] });
  });

  it('goes on from the row of a mail that was closed', async () => {
    await renderMailTab({ mails: 4 });
    await row('Mail 1').click();
    await waitFor(openSubjects).toEqual(['Mail 1']);
    await userEvent.keyboard('{Escape}');
    await waitFor(openSubjects).toEqual([]);
    // Nothing is open now, yet the list remembers the row of the closed mail and does not start
    // again at the top.
    await userEvent.keyboard('{ArrowDown}');
    await waitFor(openSubjects).toEqual(['Mail 2']);
  });

  it('deletes the open mail after a selection was left', async () => {
    await renderMailTab({ mails: 4 });
    await row('Mail 1').click();
    await waitFor(openSubjects).toEqual(['Mail 1']);
    await row('Mail 2').click({ modifiers: ['Control'] });
    // The ticks on 1 and 2 are gone after Escape, and "Mail 1" is still open. Delete therefore
    // takes that one mail.
    await userEvent.keyboard('{Escape}{Delete}');
    await waitFor(subjects).toEqual(['Mail 0', 'Mail 2', 'Mail 3']);
  });

  it('selects from the open mail on if the one that was clicked last is gone', async () => {
    await renderMailTab({ mails: 6 });
    await row('Mail 1').click();
    await userEvent.keyboard('{Delete}');
    await waitFor(openSubjects).toEqual(['Mail 2']);
    // The second click of a double click does nothing to rows that have moved up.
    await new Promise((resolve) => setTimeout(resolve, 300));
    // The last click was on "Mail 1", which no longer exists. The range starts at the open "Mail
    // 2" instead, and ends at the clicked row.
    await row('Mail 4').click({ modifiers: ['Shift'] });
    expect(tickedSubjects()).toEqual(['Mail 2', 'Mail 3', 'Mail 4']);
  });

  it('takes back what a Shift range had reached too far, but no row ticked before', async () => {
    await renderMailTab({ mails: 9 });
    await row('Mail 7').click({ modifiers: ['Control'] });
    // A plain click ticks the row while a selection exists, and makes it the fixed end of the
    // ranges that follow.
    await row('Mail 2').click();
    const shiftClick = (mail: string) => row(mail).click({ modifiers: ['Shift'] });
    await shiftClick('Mail 8');
    expect(tickedSubjects()).toHaveLength(7);
    await shiftClick('Mail 4');
    // The range now runs from 2 to 4, so 5, 6 and 8 lose their ticks. Row 7 keeps its own, because
    // it was ticked before the range began.
    expect(tickedSubjects()).toEqual(['Mail 2', 'Mail 3', 'Mail 4', 'Mail 7']);
    // The moving end goes from 4 down to 6 and back up to 3, which leaves 2 and 3 beside 7.
    await userEvent.keyboard('{Shift>}{ArrowDown}{ArrowDown}{ArrowUp}{ArrowUp}{ArrowUp}{/Shift}');
    expect(tickedSubjects()).toEqual(['Mail 2', 'Mail 3', 'Mail 7']);
    // The range turns over its fixed end: it covers 1 and 2, and gives up 3.
    await shiftClick('Mail 1');
    expect(tickedSubjects()).toEqual(['Mail 1', 'Mail 2', 'Mail 7']);
  });

  it('deletes the open mail after a click into its text', async () => {
    const tab = await renderMailTab({ mails: 0 });
    await tab.receive('Older', { date: Date.now() - 5000, body: '<p>First text</p>' });
    await tab.receive('Newer', { body: '<p>Second text</p>' });
    await row('Newer').click();
    // The body is in a frame, and key events in a frame do not bubble to the page around it.
    // Delete has to reach the list all the same.
    await page.frameLocator(page.getByTitle('Mail body')).getByText('Second text').click();
    await userEvent.keyboard('{Delete}');
    await waitFor(subjects).toEqual(['Older']);
    await waitFor(openSubjects).toEqual(['Older']);
  });

  describe('while the menu of another row is on its way', () => {
    const init = { bubbles: true, cancelable: true };
    // Returns what dispatchEvent returns: false if a handler prevented the default action, true if
    // the key was left alone. The events have to be cancelable for that.
    const pressInList = (keys: KeyboardEventInit) =>
      viewport()
        .element()
        .dispatchEvent(new KeyboardEvent('keydown', { ...init, ...keys }));

    // Opens "Mail 0", asks for the menu of "Mail 3", and returns while the request that the menu
    // waits for is still held. The function it returns releases that request; call it before
    // expecting the menu.
    async function askForMenu() {
      const { control } = await renderMailTab({ userSetting: conversations, mails: 4 });
      await row('Mail 0').click();
      await control.hold({ request: 'MailLoadSession' });
      await waitFor(openSubjects).toEqual(['Mail 0']);
      // A slow machine would open the menu between two real events.
      row('Mail 3')
        .element()
        .dispatchEvent(new MouseEvent('contextmenu', { ...init, button: 2 }));
      await Promise.resolve();
      return () => control.release({ request: 'MailLoadSession' });
    }

    it('leaves the current row alone', async () => {
      const openMenu = await askForMenu();
      // These keys would otherwise move on from, close or delete "Mail 0". While the menu of
      // another row is expected, they must do none of that.
      for (const key of ['ArrowDown', 'Escape', 'Delete']) pressInList({ key });
      await openMenu();
      await expect.element(page.getByRole('menuitem', { name: 'Delete' })).toBeVisible();
      expect([subjects().length, openSubjects()]).toEqual([4, ['Mail 0']]);
    });

    it('leaves shortcuts to the window, and calls the menu off', async () => {
      const openMenu = await askForMenu();
      expect(subjects('[data-context="true"]')).toEqual(['Mail 3']);
      // The list must not prevent this shortcut, but it does end the wait for the menu: the mark
      // on "Mail 3" goes.
      const isLeft = pressInList({ key: 'n', code: 'KeyN', ctrlKey: true });
      await Promise.resolve();
      expect([isLeft, subjects('[data-context="true"]')]).toEqual([true, []]);
      await openMenu();
    });
  });

  it('ends a selection with its last tick, unless the button began it', async () => {
    await renderMailTab({ mails: 4, features: { mailListActionBarV2: false } });
    const bar = page.getByRole('toolbar', { name: 'Actions for the selection' });
    await row('Mail 0').click({ modifiers: ['Control'] });
    // Takes away the only tick. This selection began with a tick, so it ends with it, and the bar
    // disappears.
    await row('Mail 0').click();
    await expect.element(bar).not.toBeInTheDocument();

    await button('Select').click();
    await row('Mail 2').click({ modifiers: ['Shift'] });
    expect(tickedSubjects()).toHaveLength(3);
    // The first click ticks all four rows, the second unticks them. The bar stays with nothing
    // selected, because the button began this selection; Escape ends it.
    await bar.getByRole('checkbox').click();
    expect(tickedSubjects()).toHaveLength(4);
    await bar.getByRole('checkbox').click();
    await expect.element(bar.getByText('0 selected')).toBeVisible();
    await userEvent.keyboard('{Escape}');
    await expect.element(bar).not.toBeInTheDocument();
    await expect.element(viewport()).toHaveFocus();
  });

  it('leaves the focus in a mail that is being written when a selection begins and ends', async () => {
    await renderMailTab({ mails: 2 });
    const text = document.createElement('textarea');
    document.body.append(text);
    // Runs even if the test fails, so that the field does not stay in the page for later tests.
    onTestFinished(() => text.remove());
    text.focus();
    // As for a real click there, the focus doesn't move.
    const press = (name: string) => (button(name).element() as HTMLElement).click();
    const bar = page.getByRole('toolbar', { name: 'Actions for the selection' });
    press('Select');
    await expect.element(bar).toBeVisible();
    expect(document.activeElement).toBe(text);
    press('Cancel the selection');
    await expect.element(bar).not.toBeInTheDocument();
    expect(document.activeElement).toBe(text);
  });

  it('leaves an open mail that has not been listed yet out of a new selection', async () => {
    const tab = await renderMailTab({ mails: 130 });
    // Opens the last of 130 mails by its path, before scrolling has brought its row into the list.
    const openMail = encodeDetailIdPath({ id: tab.mailIds[129] ?? '', type: MailItemType.mail });
    tab.goTo({ detailInfo: unwrap(openMail) });
    await waitFor(() => tab.getState().detailInfo).toBeDefined();
    await row('Mail 0').click({ modifiers: ['Control'] });
    // Scrolls a little with every attempt, until the row of the open mail has been loaded and
    // rendered.
    await waitFor(() => {
      viewport().query()?.scrollBy(0, 2000);
      return openSubjects();
    }).toEqual(['Mail 129']);
    // "Mail 0" is still ticked, but scrolled out of the rendered rows. An empty result here means
    // that the open mail did not get a tick when it was listed.
    expect(tickedSubjects()).toEqual([]);
    await expect.element(page.getByText('1 selected')).toBeVisible();
  });

  it('leaves mail that arrives later out of a selection of everything', async () => {
    const tab = await renderMailTab({ mails: 130 });
    await row('Mail 0').click({ modifiers: ['Control'] });
    await userEvent.keyboard('{Control>}a{/Control}');
    await tab.receive('Too late');
    await waitFor(subjects).toContain('Too late');
    expect(tickedSubjects()).not.toContain('Too late');
    // The selection counts the whole folder, not just the rows loaded so far, and stays at 130
    // when another mail arrives.
    await expect.element(page.getByText('130 selected')).toBeVisible();
    await userEvent.keyboard('{Delete}');
    await waitFor(subjects).toEqual(['Too late']);
    await expect.element(page.getByText('Moved to “Deleted”')).toBeVisible();
  });

  it('leaves later mail out of a sorted list, even where it is not listed yet', async () => {
    const tab = await renderMailTab({
      mails: 130,
      route: { sortByValue: 'fromEmail', sortOrderValue: 'asc' },
    });
    await row('Mail 0').click({ modifiers: ['Control'] });
    await userEvent.keyboard('{Control>}a{/Control}');
    // Ascending by sender, an address with "z" comes late, so the mail need not be among the
    // loaded rows when Delete is pressed. The deletion has to spare it even so.
    await tab.receive('Too late', { from: { email: 'zoe@harbour.example' } });
    await userEvent.keyboard('{Delete}');
    await waitFor(subjects).toEqual(['Too late']);
    await expect.element(page.getByText('Moved to “Deleted”')).toBeVisible();
  });

  it('leaves a conversation out of a selection of everything when it gets a reply', async () => {
    const tab = await renderMailTab({ userSetting: conversations, mails: 2 });
    await row('Mail 0').click({ modifiers: ['Control'] });
    await userEvent.keyboard('{Control>}a{/Control}');
    await expect.element(page.getByText('2 selected')).toBeVisible();
    // Takes the id from the row, so that the reply joins the selected conversation and does not
    // begin a new one.
    const sessionId = row('Mail 1')
      .element()
      .closest('[data-session-id]')
      ?.getAttribute('data-session-id');
    await tab.receive('Re: Mail 1', { sessionId: sessionId ?? '' });
    // The reply was not there when everything was selected. Its conversation therefore drops out
    // as a whole, and the deletion spares it.
    await expect.element(page.getByText('1 selected')).toBeVisible();
    await userEvent.keyboard('{Delete}');
    await waitFor(subjects).toEqual(['Mail 1']);
  });

  it('deletes a folder of more conversations than are listed, less later ones', async () => {
    const tab = await renderMailTab({ userSetting: conversations, mails: 90 });
    await row('Mail 0').click({ modifiers: ['Control'] });
    await userEvent.keyboard('{Control>}a{/Control}');
    // Arrives after the selection but before the deletion. It has to be spared even though the
    // deletion also reaches conversations that have not been loaded.
    await tab.receive('Too late');
    await userEvent.keyboard('{Delete}');
    await waitFor(subjects).toEqual(['Too late']);
    await expect.element(page.getByText('Moved to “Deleted”')).toBeVisible();
  });

  it('selects all pages at once, less the unticked rows', async () => {
    const tab = await renderMailTab({ mails: 25, settings: { mailListPageSizeV2: 10 } });
    await row('Mail 0').click({ modifiers: ['Control'] });
    await userEvent.keyboard('{Control>}a{/Control}');
    // A plain click unticks the row here. The other 24 stay selected, including those on pages
    // that were never shown.
    await row('Mail 3').click();
    await expect.element(page.getByText('24 selected')).toBeVisible();
    await userEvent.keyboard('{Delete}');
    await waitFor(subjects).toEqual(['Mail 3']);
    const { foldersIdMap } = tab.sdk.mailSDK.getNavigationRM().value;
    // The one mail left is unread, so the folder's count has to come down with the deletion as
    // well.
    expect(foldersIdMap[tab.folderId]?.unreadCount).toBe(1);
  });

  it('includes what was just read in a list of unread mail', async () => {
    const settings = { mailListPageSizeV2: 10 };
    const route = { mailListFilterMode: 'unread' } as const;
    const { backend, folderId } = await renderMailTab({ mails: 25, settings, route });
    await viewport().getByRole('button', { name: 'Mark as read' }).nth(1).click();
    await waitFor(() => subjects('[data-unread="false"]')).toEqual(['Mail 1']);
    await row('Mail 0').click({ modifiers: ['Control'] });
    // "Mail 1" is read by now and no longer fits the filter, but it is still listed, so a
    // selection of everything has to take it, too.
    await userEvent.keyboard('{Control>}a{/Control}{Delete}');
    // Asks the service instead of the view, which would look empty even if the read mail were only
    // hidden by the filter.
    await waitFor(() => listOnService(backend, { folderId })).toEqual([]);
  });

  it('deletes all pages once when the user selects and deletes them again meanwhile', async () => {
    const { control } = await renderMailTab({ mails: 25, settings: { mailListPageSizeV2: 10 } });
    await row('Mail 0').click({ modifiers: ['Control'] });
    await control.hold({ request: 'MailOperateMails' });
    await userEvent.keyboard('{Control>}a{/Control}{Delete}');
    await expect.element(page.getByRole('progressbar')).toBeVisible();
    // Selects and deletes the same mails while the first deletion is still held. The repetition
    // must add no second run that fails, which an offer to retry would show.
    await userEvent.keyboard('{Control>}a{/Control}{Delete}');
    await control.release({ request: 'MailOperateMails' });
    await expect.element(page.getByText('Moved to “Deleted”')).toBeVisible();
    await expect.element(page.getByRole('progressbar')).not.toBeInTheDocument();
    await expect.element(button('Retry')).not.toBeInTheDocument();
  });

  it.each([{}, conversations])(
    'deletes what arrives while all others are deleted, and is selected with them again: %o',
    async (userSetting) => {
      const { control, receive } = await renderMailTab({ mails: 130, userSetting });
      await row('Mail 0').click({ modifiers: ['Control'] });
      await control.hold({ request: 'MailOperateMails' });
      // The first deletion covers the 130 mails. "Newer" comes after it and is taken by the second
      // selection, and "Last" comes after both, so only that one may remain.
      await userEvent.keyboard('{Control>}a{/Control}{Delete}');
      await receive('Newer');
      await waitFor(subjects).toContain('Newer');
      await userEvent.keyboard('{Control>}a{/Control}');
      await waitFor(tickedSubjects).toContain('Newer');
      await userEvent.keyboard('{Delete}');
      await receive('Last');
      await control.release({ request: 'MailOperateMails' });
      await waitFor(subjects).toEqual(['Last']);
      await expect.element(page.getByRole('progressbar')).not.toBeInTheDocument();
    },
  );

  it('opens no other mail that is being deleted when an open one leaves', async () => {
    const { control } = await renderMailTab({ mails: 40 });
    await row('Mail 0').click({ modifiers: ['Control'] });
    await control.hold({ request: 'MailOperateMails' });
    // Escape leaves the selection while its deletion is still held, so the click that follows
    // opens a mail instead of changing ticks.
    await userEvent.keyboard('{Control>}a{/Control}{Delete}{Escape}');
    await row('Mail 3').click();
    await waitFor(openSubjects).toEqual(['Mail 3']);
    const opened = new Set(openSubjects());
    // Notes every subject that is open at any moment. A check at the end would miss a mail that
    // was opened only briefly while the rows left one after another.
    const observer = new MutationObserver(() => {
      for (const one of openSubjects()) opened.add(one);
    });
    observer.observe(document.body, { subtree: true, childList: true, attributes: true });
    onTestFinished(() => observer.disconnect());
    await control.release({ request: 'MailOperateMails' });
    await waitFor(subjects).toEqual([]);
    expect([...opened]).toEqual(['Mail 3']);
  });

  it('puts a tag on a row or on all pages, and takes it off again', async () => {
    await renderMailTab({ mails: 25, settings: { mailListPageSizeV2: 10 } });
    const option = button('Safety');
    // Counts rendered rows only. For 25 mails on pages of 10, a tag on all of them therefore shows
    // as 10.
    const tagged = () => rows().filter((one) => one.textContent?.includes('Safety')).length;
    const openTags = () => page.getByRole('toolbar').getByRole('button', { name: 'Tags' }).click();
    await row('Mail 1').click({ button: 'right' });
    await page.getByRole('menuitem', { name: /^Tags/ }).click();
    await option.click();
    await expect.element(option).toHaveAttribute('aria-pressed', 'true');
    await waitFor(tagged).toBe(1);
    // For a single row the picker stays open, so the same option can be pressed again to take the
    // tag off.
    await option.click();
    await expect.element(option).toHaveAttribute('aria-pressed', 'false');
    await waitFor(tagged).toBe(0);
    await userEvent.keyboard('{Escape}');
    await expect.element(option).not.toBeInTheDocument();

    // The picker would cover the progress of so many mails.
    await row('Mail 0').click({ modifiers: ['Control'] });
    await userEvent.keyboard('{Control>}a{/Control}');
    await openTags();
    await option.click();
    await expect.element(option).not.toBeInTheDocument();
    await waitFor(tagged).toBe(10);
    await openTags();
    // Pressed again when the picker is reopened, which shows that the tag is known for the whole
    // selection. A click now removes it instead of adding it.
    await expect.element(option).toHaveAttribute('aria-pressed', 'true');
    await option.click();
    await waitFor(tagged).toBe(0);
  });

  it('leaves the mail of a sender whose mail the service moves away', async () => {
    const tab = await renderMailTab({ mails: 3 });
    // Dated a day back, so that it is the last row, and sent from another domain, so that the task
    // below does not move it.
    await tab.receive('Other', { from: { email: 'a@b.example' }, date: Date.now() - 86_400_000 });
    await waitFor(subjects).toContain('Other');
    await row('Mail 0').click();
    await waitFor(openSubjects).toEqual(['Mail 0']);
    await tab.sdk.mailSDK.createAsyncMoveMailsTask({
      targetFolderId: '2',
      conditions: { fromDomains: ['harbour.example'], folderIds: [tab.folderId] },
    });
    await waitFor(subjects).toEqual(['Other']);
    // The open mail left through the service, not by a command in the list. The next remaining
    // mail opens all the same.
    expect(openSubjects()).toEqual(['Other']);
  });

  it('moves a row through its menu, and closes the pane after the last row', async () => {
    const tab = await renderMailTab({ mails: 2 });
    await row('Mail 1').click();
    await row('Mail 1').click({ button: 'right' });
    await page.getByRole('menuitem', { name: /^Move/ }).click();
    await page.getByRole('menu').getByText('Inbox').click();
    // "Mail 1" was the last row. With none below it, the pane closes and does not go back to "Mail
    // 0".
    await waitFor(subjects).toEqual(['Mail 0']);
    expect(tab.getState().detailInfo).toBeUndefined();
  });

  it('is done with ticked mails that are on their way to another folder', async () => {
    const { control, goTo } = await renderMailTab({ mails: 8 });
    await row('Mail 1').click({ modifiers: ['Control'] });
    await row('Mail 2').click({ modifiers: ['Control'] });
    await control.hold({ request: 'MailOperateMails' });
    await page.getByRole('toolbar').getByRole('button', { name: 'Move to' }).click();
    await page.getByRole('menu').getByText('Inbox').click();
    // The two ticked mails are already being moved, so this Delete must not apply to them. That
    // they turn up in the other folder at the end proves it.
    await userEvent.keyboard('{Delete}');
    await row('Mail 4').click();
    await waitFor(openSubjects).toEqual(['Mail 4']);
    expect(tickedSubjects()).toEqual([]);
    await userEvent.keyboard('{Delete}');
    await row('Mail 6').click({ modifiers: ['Control'] });
    await userEvent.keyboard('{Delete}');

    await control.release({ request: 'MailOperateMails' });
    // Mails 1 and 2 were moved, and 4 and 6 deleted. Mail 5 stays, although it lies between the
    // two.
    await waitFor(subjects).toEqual(['Mail 0', 'Mail 3', 'Mail 5', 'Mail 7']);
    goTo({ navInfo: 'folder-2', detailInfo: undefined });
    await waitFor(subjects).toEqual(expect.arrayContaining(['Mail 1', 'Mail 2']));
  });

  it('opens its menu for a row that is on its way out, too, and not just for others', async () => {
    const { control } = await renderMailTab({ mails: 4 });
    await row('Mail 1').click({ modifiers: ['Control'] });
    await control.hold({ request: 'MailOperateMails' });
    await page.getByRole('toolbar').getByRole('button', { name: 'Move to' }).click();
    await page.getByRole('menu').getByText('Inbox').click();
    await row('Mail 2').click({ modifiers: ['Control'] });
    // "Mail 1" lost its tick when its move began, so the new selection starts with the clicked row
    // alone.
    expect(tickedSubjects()).toEqual(['Mail 2']);
    // A right click ticks a row that is on its way out, while the check box for all rows below
    // passes over it.
    await row('Mail 1').click({ button: 'right' });
    await expect.element(page.getByRole('menuitem', { name: /^Move/ })).toBeVisible();
    expect(tickedSubjects()).toEqual(['Mail 1', 'Mail 2']);
    await userEvent.keyboard('{Escape}');

    const all = page.getByRole('toolbar').getByRole('checkbox');
    await all.click();
    expect(tickedSubjects()).toEqual(['Mail 0', 'Mail 2', 'Mail 3']);
    await all.click();
    expect(tickedSubjects()).toEqual([]);
  });

  it('moves mails to a folder that they create, wherever the user is by then', async () => {
    const { control, sdk, goTo } = await renderMailTab({ mails: 5 });
    await row('Mail 4').click();
    // Until this is released the new folder does not exist, and both moves have to wait for it.
    await control.hold({ request: 'NavigateCreateFolder' });
    async function moveToNewFolder(subject: string) {
      await row(subject).click({ button: 'right' });
      await page.getByRole('menuitem', { name: /^Move/ }).click();
      // The name may be typed only when the search field has the focus. Earlier keys would go to
      // the list as commands.
      await expect.element(page.getByRole('searchbox')).toHaveFocus();
      await userEvent.keyboard('Cranes{Enter}');
    }
    // Beside the menu, which is still open.
    const position = { x: 2, y: 5 };
    await moveToNewFolder('Mail 0');
    await row('Mail 2').click({ position });
    await moveToNewFolder('Mail 1');
    // The next keys aren't meant for a mail that is on its way.
    await row('Mail 1').click({ position });
    // "Mail 1" already waits for its folder, so Delete must leave it alone. It is found in
    // "Cranes" at the end.
    await userEvent.keyboard('{Delete}');
    await row('Mail 3').click({ position });
    await control.release({ request: 'NavigateCreateFolder' });
    await expect.element(page.getByText('Moved to “Cranes”').first()).toBeVisible();
    await waitFor(subjects).toEqual(['Mail 2', 'Mail 3', 'Mail 4']);
    // The finished moves must not change which mail the user has opened meanwhile, nor take the
    // focus from the list.
    expect(openSubjects()).toEqual(['Mail 3']);
    await expect.element(viewport()).toHaveFocus();
    const { folders } = sdk.mailSDK.getNavigationRM().value;
    goTo({ navInfo: `folder-${folders.find(({ name }) => name === 'Cranes')?.id}` });
    // Both moves named the same folder, and both mails are found in it.
    await waitFor(subjects).toEqual(['Mail 0', 'Mail 1']);
  });

  it('deletes all pages, less a mail that waits for its new folder', async () => {
    const { control } = await renderMailTab({ mails: 25, settings: { mailListPageSizeV2: 10 } });
    await control.hold({ request: 'NavigateCreateFolder' });
    await row('Mail 1').click({ button: 'right' });
    await page.getByRole('menuitem', { name: /^Move/ }).click();
    await expect.element(page.getByRole('searchbox')).toHaveFocus();
    await userEvent.keyboard('Cranes{Enter}');
    await row('Mail 3').click({ position: { x: 2, y: 5 } });
    // Selects everything while "Mail 1" waits for its folder. The deletion has to pass over it, or
    // the later move would find no mail.
    await userEvent.keyboard('{Control>}a{/Control}{Delete}');
    await waitFor(subjects).toEqual(['Mail 1']);
    await control.release({ request: 'NavigateCreateFolder' });
    await expect.element(page.getByText('Moved to “Cranes”').first()).toBeVisible();
    await waitFor(subjects).toEqual([]);
  });
});

describe('paging', () => {
  it('loads further rows while scrolling', async () => {
    await renderMailTab({ mails: 130 });
    // Scrolls by 2000 with each attempt, which lets further pages load until the last mail
    // appears.
    await waitFor(() => {
      viewport().query()?.scrollBy(0, 2000);
      return subjects();
    }).toContain('Mail 129');
    // Only the rows near the view are in the document, however many have been loaded.
    expect(rows().length).toBeLessThan(30);
  });

  it('turns numbered pages', async () => {
    await renderMailTab({ mails: 12, settings: { mailListPageSizeV2: 10 } });
    await button('Next page').click();
    // Twelve mails on pages of ten leave two for the second page, which is also the last, so the
    // button is disabled.
    await waitFor(subjects).toEqual(['Mail 10', 'Mail 11']);
    await expect.element(button('Next page')).toBeDisabled();
  });
});
