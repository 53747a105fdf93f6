/*
 * Runs the mail tab in a browser and checks its grouped lists: by date, and by size, sender or
 * recipient once a sort is chosen. Each test renders a tab of its own, changes mail or the service
 * through the handles that `renderMailTab` returns, and polls the page until it shows the expected
 * subjects and headers. Where requests are counted or made to fail, the order of the steps
 * matters, because the list has to be settled first.
 */
import { unwrap } from 'corvane-testing/browser';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  renderMailTab,
  row,
  rows,
  subjects,
  viewport,
  waitFor,
  whenPushesEnd,
} from './testing/renderMailTab.tsx';

/**
 * Tests that leave this out start with an ungrouped list, which is why Reset in the test of sizes
 * ends without headers.
 */
const features = { mailListDefaultSortByDateDesc: true };
const dayMs = 86_400_000;

/**
 * A group's header is recognised by the `b` directly inside its button. The text includes the
 * count where one is shown, as in `Today 110`.
 */
const headers = () =>
  [...document.querySelectorAll('[role="grid"] button:has(> b)')].map((one) =>
    one.textContent?.trim(),
  );

/**
 * Scrolls a step further before each read, since later pages load only as the user moves down.
 * While there is no viewport, it just reads.
 */
const scrollUntil = <Value,>(read: () => Value) =>
  waitFor(() => {
    viewport().query()?.scrollBy(0, 1500);
    return read();
  });

describe('a folder by date', () => {
  it('fills a sparse folder with one request, and lists mail from the future', async () => {
    const tab = await renderMailTab({
      features,
      mails: 4,
      hoursApart: 24 * 400,
      beforeMount: whenPushesEnd,
    });
    await waitFor(subjects).toHaveLength(4);
    expect([headers()[0], headers().at(-1)]).toEqual(['Today', 'Older']);
    // Mails 400 days apart reach back 1,200 days, so a list that asked for each date group
    // separately would need more than one request.
    expect((await tab.control.countRequests({})).MailListFolderMessages).toBe(1);

    // A date nine days ahead has no group of its own: the mail goes to the top of `Today`.
    await tab.receive('Early', { date: Date.now() + 9 * dayMs });
    await tab.receive('Late', { date: Date.now() - dayMs });
    await waitFor(() => subjects().slice(0, 3)).toEqual(['Early', 'Mail 0', 'Late']);
    expect(headers().slice(0, 2)).toEqual(['Today', 'Yesterday']);
  });

  it('shows one error row for a failed page, requests nothing more, and retries', async () => {
    const { control, receive } = await renderMailTab({ features, mails: 230, hoursApart: 8 });
    const countRequests = async () => (await control.countRequests({})).MailListFolderMessages;
    await waitFor(subjects).toContain('Mail 0');
    // A push that came later could cause a request of its own, which would use up the failure
    // meant for the next page or add to the count.
    await whenPushesEnd(control);
    await control.failNext({ request: 'MailListFolderMessages', failure: { status: 400 } });
    const retry = page.getByRole('button', { name: 'Retry' });
    await scrollUntil(() => retry.elements()).toHaveLength(1);
    // Scrolling on past the error row must not ask for the page again, so the count below stays at
    // 1.
    viewport().element().scrollBy(0, 5000);
    await expect.element(retry).toBeInViewport();
    expect(await countRequests()).toBe(1);

    await retry.click();
    await scrollUntil(subjects).toContain('Mail 229');
    await control.reset({});
    await receive('New');
    await waitFor(countRequests).toBeGreaterThan(0);
    // A new mail may cost one or two requests, but not one for each page that was loaded before.
    expect(await countRequests()).toBeLessThan(3);
    // The list still stands near its end, where `Mail 229` is, while the newest mail belongs at
    // the top.
    viewport().element().scrollTop = 0;
    await waitFor(subjects).toContain('New');
  });

  it('goes on with a failed page once the service can be reached again', async () => {
    const tab = await renderMailTab({ features, mails: 230, hoursApart: 8 });
    await waitFor(subjects).toContain('Mail 0');
    await tab.stopService();
    await waitFor(() => tab.sdk.isSyncFailed.getValue()).toBe(true);
    await scrollUntil(() => page.getByRole('button', { name: 'Retry' }).elements()).toHaveLength(1);
    // Retry is not clicked here: the list has to go on by itself when the service is back.
    await tab.startService();
    await scrollUntil(subjects).toContain('Mail 229');
  });

  it.each([false, true])(
    'lists what is kept for reading offline, conversations: %s',
    async (on) => {
      const tab = await renderMailTab({
        features: { ...features, sessionListDefaultSortByDateDesc: true },
        userSetting: { sessionMode: on },
        mails: 2,
        hoursApart: 0.001,
      });
      await waitFor(subjects).toEqual(['Mail 0', 'Mail 1']);
      await waitFor(headers).toEqual(['Today']);
      // The view lists the service's mail; the copy on this computer follows a little later.
      const query = JSON.stringify({ folderId: tab.folderId });
      const listKept = async () =>
        unwrap(
          await tab.sdk.requestClient.request('MailQueryMailList', { query, offset: 0, length: 9 }),
        ).dataList;
      // Offline, the list can draw only on this copy, so both mails must be in it before the
      // service stops.
      await waitFor(listKept).toHaveLength(2);
      // Leaving the folder and coming back while offline makes the tab open the list anew, instead
      // of going on showing the rows it already had.
      tab.goTo({ navInfo: 'inbox' });
      await waitFor(subjects).not.toContain('Mail 0');
      await tab.stopService();
      tab.goTo({});
      await waitFor(subjects).toEqual(['Mail 0', 'Mail 1']);
      // Without the service the same mails are listed, but without groups.
      expect(headers()).toEqual([]);
      await tab.startService();
      // The refresh has to wait for this, or it could still find the service unreachable and leave
      // the list ungrouped.
      await waitFor(() => tab.sdk.isSyncFailed.getValue()).toBe(false);
      await page.getByRole('button', { name: 'List options' }).click();
      await page.getByRole('menuitem', { name: 'Refresh' }).click();
      await waitFor(headers).toEqual(['Today']);
    },
  );

  it('collapses all groups to those that hold mail', async () => {
    await renderMailTab({ features, mails: 2, hoursApart: 24 });
    await page.getByRole('button', { name: 'Today' }).click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Toggle All Groups' }).click();
    // Only the two days with mail have a header, and each shows its count now that its rows are
    // hidden.
    await waitFor(headers).toEqual(['Today 1', 'Yesterday 1']);
    await page.getByRole('button', { name: 'Yesterday 1' }).click();
    await waitFor(subjects).toEqual(['Mail 1']);
  });

  it('passes over a collapsed group when mails are deleted one after the other', async () => {
    await renderMailTab({ features, mails: 3, hoursApart: 24 });
    const yesterday = page.getByRole('button', { name: /^Yesterday/ });
    await yesterday.click();
    await waitFor(subjects).toEqual(['Mail 0', 'Mail 2']);
    await row('Mail 0').click();
    // The first key deletes `Mail 0`, and the selection has to move past the hidden `Mail 1` to
    // `Mail 2`, which the second key deletes. Unfolding the group then shows that `Mail 1` was
    // spared.
    await userEvent.keyboard('{Delete}{Delete}');
    await waitFor(subjects).toEqual([]);
    await yesterday.click();
    await waitFor(subjects).toEqual(['Mail 1']);
  });

  it('keeps the header of a group in place while the group folds and unfolds', async () => {
    await renderMailTab({ features, mails: 30, hoursApart: 4, beforeMount: whenPushesEnd });
    const header = page.getByRole('button', { name: /^Yesterday/ });
    const readTop = () => header.element().getBoundingClientRect().top;
    await expect.element(header).toBeVisible();
    const list = viewport().element();
    // Scrolls the header to 4px below the top of the list: one that starts 300px down gives a
    // `scrollTop` of 296.
    list.scrollTop = readTop() - list.getBoundingClientRect().top - 4;
    await waitFor(() => list.scrollTop).toBeGreaterThan(0);
    const top = readTop();
    // The first click folds the group and the second unfolds it. The position is compared exactly,
    // so a shift of a single pixel fails the test.
    for (const isExpanded of [false, true]) {
      await header.click();
      await expect.element(header).toHaveAttribute('aria-expanded', `${isExpanded}`);
      expect(readTop()).toBe(top);
    }
  });

  it('keeps the header of an unfolded group while the group loads', async () => {
    // At 0.001 hours, or 3.6 seconds, apart, 110 mails span less than seven minutes and so share
    // one group, while `Old` gets another.
    const tab = await renderMailTab({ features, mails: 110, hoursApart: 0.001 });
    await tab.receive('Old', { date: Date.now() - 2000 * dayMs });
    await page.getByRole('button', { name: 'Today' }).click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Toggle All Groups' }).click();
    await waitFor(headers).toEqual(['Today 110', 'Older 1']);
    const older = page.getByRole('button', { name: 'Older 1' }).element();
    const request = 'MailListFolderMessages';
    // Holding the request makes the loading state last, so that the headers can be checked before
    // any row of the group arrives.
    await tab.control.hold({ request });
    // A native click is dispatched at once, and one frame later the page shows the group as it is
    // while loading.
    if (older instanceof HTMLElement) older.click();
    await new Promise(requestAnimationFrame);
    expect(headers()).toEqual(['Today 110', 'Older 1']);
    await tab.control.release({ request });
    await waitFor(subjects).toEqual(['Old']);
  });

  it('rebuilds its groups after midnight', async () => {
    await renderMailTab({ features, mails: 1 });
    await waitFor(headers).toEqual(['Today']);
    // Only `Date` is faked, because polling and rendering still need real timers. A day later, the
    // mail of today belongs to yesterday.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + dayMs });
    onTestFinished(() => void vi.useRealTimers());
    // Stands for the user coming back to the window, upon which the list has to look at the date
    // again.
    window.dispatchEvent(new Event('focus'));
    await waitFor(headers).toEqual(['Yesterday']);
  });
});

describe('a sorted folder', () => {
  it('groups by size with the counts of the service, in either order', async () => {
    const tab = await renderMailTab({ mails: 3 });
    // 200,000 single-byte characters are about 195 KB, which puts this mail in the group from 100
    // to 500 KB.
    await tab.receive('Large', { body: 'x'.repeat(200_000) });
    await page.getByRole('button', { name: 'Sort', exact: true }).click();
    await page.getByRole('menuitemradio', { name: 'Sort by size' }).click();
    await waitFor(headers).toEqual(['100 to 500 KB 1', 'Under 25 KB 3']);
    // The menu is still open after the choice of a field, so the order can be chosen without
    // opening it again.
    await page.getByRole('menuitemradio', { name: 'Smallest first' }).click();
    await waitFor(headers).toEqual(['Under 25 KB 3', '100 to 500 KB 1']);
    await waitFor(() => subjects().at(-1)).toBe('Large');
    await page.getByRole('button', { name: 'Reset' }).click();
    await waitFor(headers).toEqual([]);
  });

  it('lists a mail under each of its recipients, and goes through all of these rows', async () => {
    const ann = { name: '0 Ann', email: 'ann@pier.example' };
    const bea = { name: '0 Bea', email: 'bea@pier.example' };
    const tab = await renderMailTab({ mails: 0 });
    const receive = (subject: string, to: (typeof ann)[]) =>
      tab.receive(subject, { folderId: '1', to });
    await receive('Bea only', [bea]);
    await receive('Both', [ann, bea]);
    tab.goTo({ navInfo: 'folder-1', sortByValue: 'toEmail', sortOrderValue: 'asc' });
    // Two mails make three rows: `Both` under Ann, then `Both` and `Bea only` under Bea.
    await waitFor(() => subjects().slice(0, 3)).toEqual(['Both', 'Both', 'Bea only']);
    expect(rows()[1]?.textContent).toMatch(/Bea.*Both/);

    await row('Both').first().click();
    // The first press goes to the second row of `Both`, the next to `Bea only`. A selection that
    // knew only the mail couldn't tell the two rows of `Both` apart.
    await userEvent.keyboard('{ArrowDown}{ArrowDown}');
    await waitFor(() => subjects('[aria-current="true"]')).toEqual(['Bea only']);
  });

  it('follows new mail, and deletions by other clients', async () => {
    const tab = await renderMailTab({
      mails: 2,
      route: { sortByValue: 'fromEmail', sortOrderValue: 'asc' },
    });
    await waitFor(subjects).toEqual(['Mail 0', 'Mail 1']);
    await tab.receive('From Omar');
    await tab.receive('From Ada', { from: { name: 'Ada', email: 'ada@harbour.example' } });
    await waitFor(subjects).toEqual(['From Ada', 'From Omar', 'Mail 0', 'Mail 1']);
    await tab.deleteElsewhere(tab.mailIds[0], { permanently: true });
    await waitFor(subjects).toEqual(['From Ada', 'From Omar', 'Mail 1']);
    // Of Omar's three mails one was deleted, so the counts have to follow as well as the rows.
    expect(headers()).toEqual([
      'Ada <ada@harbour.example> 1',
      'Omar Benali <omar@harbour.example> 2',
    ]);
  });

  it('keeps mail that was just read in its place among unread mail, until a refresh', async () => {
    const sort = { sortByValue: 'fromEmail', sortOrderValue: 'asc' };
    const tab = await renderMailTab({ mails: 2, route: { ...sort, mailListFilterMode: 'unread' } });
    await tab.receive('From Ada', { from: { name: 'Ada', email: 'ada@harbour.example' } });
    await waitFor(subjects).toEqual(['From Ada', 'Mail 0', 'Mail 1']);
    // A mail counts as read only once its body has been in view.
    const readSubjects = () => subjects('[data-unread="false"]');
    await row('From Ada').click();
    await waitFor(readSubjects).toEqual(['From Ada']);
    await row('Mail 0').click();
    await waitFor(readSubjects).toEqual(['From Ada', 'Mail 0']);
    await tab.receive('New');
    await waitFor(subjects).toEqual(['From Ada', 'New', 'Mail 0', 'Mail 1']);
    // The counts still include the mail that was read: Omar's 3 are `New`, `Mail 0` and `Mail 1`.
    // Only the refresh below takes `From Ada` and `Mail 0` away.
    expect(headers()).toEqual([
      'Ada <ada@harbour.example> 1',
      'Omar Benali <omar@harbour.example> 3',
    ]);
    await page.getByRole('button', { name: 'List options' }).click();
    await page.getByRole('menuitem', { name: 'Refresh' }).click();
    await waitFor(subjects).toEqual(['New', 'Mail 1']);
  });

  it('loads by itself once the service can be reached again', async () => {
    const tab = await renderMailTab({ mails: 2 });
    await tab.stopService();
    await waitFor(() => tab.sdk.isSyncFailed.getValue()).toBe(true);
    // The sort is chosen while the service is gone, so the groups fail on their first load, and
    // they have to appear later without a click on Retry.
    tab.goTo({ sortByValue: 'fromEmail', sortOrderValue: 'asc' });
    await expect.element(page.getByRole('button', { name: 'Retry' })).toBeVisible();
    await tab.startService();
    await waitFor(headers).toEqual(['Omar Benali <omar@harbour.example> 2']);
  });

  it('shows a failed aggregation with Retry', async () => {
    const tab = await renderMailTab({ mails: 2 });
    // Only one request fails and the service stays up, so here the click on Retry is what loads
    // the groups.
    await tab.control.failNext({ request: 'MailQueryMailListV2', failure: { status: 400 } });
    tab.goTo({ sortByValue: 'fromEmail', sortOrderValue: 'asc' });
    await page.getByRole('button', { name: 'Retry' }).click();
    await waitFor(headers).toEqual(['Omar Benali <omar@harbour.example> 2']);
  });
});
