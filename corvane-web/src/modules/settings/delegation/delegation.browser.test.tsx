/*
 * Checks delegation from the pure permission rules up to the whole settings page in a browser. The
 * page tests work the form as the owner and then ask the test backend, as owner or colleague, what
 * was really granted. Where timing matters, a request is held back or a promise is resolved by
 * hand, so that the order of events is fixed. The small helpers at the top read the grant, list
 * the colleague's senders and try to send a mail.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import type { SharedMember } from 'corvane-request-routes';
import {
  colleagueEmail,
  connectPageSdk,
  sampleEmail,
  type TestBackend,
  unwrap,
} from 'corvane-testing/browser';
import { findAccessibilityFaults, renderFeature } from 'corvane-testing/feature';
import i18next from 'i18next';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  button,
  checkbox,
  dialog,
  failNext,
  gone,
  pickRadio,
  poll,
  renderSettings,
  row,
  shown,
  text,
} from '../testing/renderSettings.tsx';
import {
  chooseSendRelationship,
  findChoiceProblem,
  toGrantedRights,
  toPermissionChoice,
} from './permissionChoice.ts';
import { formatMemberPermissions } from './permissions.ts';
import { useOffsetBasedPagination } from './useOffsetBasedPagination.ts';

/**
 * Calendar is off so that the tests can tell the allowed scopes from the default of `readScope`,
 * which turns both on.
 */
const allowed = { allowEmail: true, allowCalendar: false };
/**
 * Holds both send rights and no scope, which covers two rules at once: "send as" wins, and a
 * missing scope means mail and calendar.
 */
const bothRights: SharedMember = {
  value: colleagueEmail,
  type: 'USER',
  relationships: ['SEND_AS', 'SEND_ON_BEHALF', 'LOGIN'],
};

/** For whom the colleague may send mail and invitations. */
async function readColleaguesSenders(backend: TestBackend) {
  // A missing list counts as empty, so callers can compare with `[]`.
  const { mailBehalf = [], calendarBehalf = [] } = await backend.requestAs(
    colleagueEmail,
    'SettingGeneralGetSenders',
    {},
  );
  return {
    mail: mailBehalf.map(({ email }) => email),
    calendar: calendarBehalf.map(({ email }) => email),
  };
}

/** The colleague writes to himself with the owner's address as the sender. */
async function sendForOwner() {
  // Connects as the colleague, since the right to send for the owner is checked for the account
  // that sends.
  const { sdk } = await connectPageSdk(colleagueEmail);
  const composer = sdk.mailSDK.createComposeNewMailRM({
    to: [{ email: colleagueEmail, name: '' }],
    subject: 'For Clara',
  });
  unwrap(await composer.init());
  unwrap(composer.setFrom({ email: sampleEmail, name: 'Clara Whitfield' }));
  // The result is returned without unwrapping, because one caller expects the sending to be
  // refused.
  const sent = await composer.send();
  composer.dispose();
  return sent;
}

async function readGrant(backend: TestBackend) {
  const { members } = await backend.requestAs(sampleEmail, 'AccountListSharedMembers', {
    userIdOrEmail: sampleEmail,
  });
  // Gives `undefined` if the colleague has no grant.
  return members?.find(({ value }) => value === colleagueEmail);
}

it('grants exactly the rights that are chosen', () => {
  const choice = toPermissionChoice(bothRights);
  // Both old send rights are removed and the chosen one is added after `LOGIN`. `toGrantedRights`
  // rebuilds the array, which is why the send right comes first in the expected result.
  const reduced = chooseSendRelationship(choice, 'SEND_ON_BEHALF', allowed);
  expect(toGrantedRights(reduced).relationships).toEqual(['SEND_ON_BEHALF', 'LOGIN']);
  // With sending off, the result has no `sendMimeType` at all, and the send rights are dropped
  // although the choice still holds them.
  expect(toGrantedRights({ ...choice, sendEnabled: false })).toEqual({ relationships: ['LOGIN'] });

  // There is no earlier send right here, so the scopes are taken from `allowed`: email on,
  // calendar off.
  const first = chooseSendRelationship(
    { ...toPermissionChoice(undefined), sendEnabled: true },
    'SEND_AS',
    allowed,
  );
  expect(first.sendMimeType).toEqual({ email: true, calendar: false });
  // This choice already has a send right, so switching to another keeps the scopes as they are.
  // Both stay off, and the missing scope is reported.
  const emptied = { ...first, sendMimeType: { email: false, calendar: false } };
  expect(findChoiceProblem(chooseSendRelationship(emptied, 'SEND_ON_BEHALF', allowed))).toMatch(
    /selectSendScope/,
  );
  // Sending is on but just `LOGIN` is left, so a send permission is still missing.
  expect(findChoiceProblem({ ...first, relationships: ['LOGIN'] })).toMatch(/selectPermission/);
});

it('shows the page that was requested last, and is loading until all loads have ended', async () => {
  // Keeps the promise of each load by its offset, so the test can finish the loads in any order.
  const loads = new Map<number, PromiseWithResolvers<EitherResult<number>>>();
  function loadPage({ offset }: { offset: number }) {
    const load = Promise.withResolvers<EitherResult<number>>();
    loads.set(offset, load);
    return load.promise;
  }
  // The probe component passes the hook's latest result out to the test at every render.
  let pages: ReturnType<typeof useOffsetBasedPagination<number>> | undefined;
  function Probe() {
    pages = useOffsetBasedPagination({ loadPage, pageSize: 20 });
    return null;
  }
  await renderFeature(<Probe />);
  // With 20 entries a page, page 2 loads from offset 20 and page 3 from offset 40.
  pages?.jumpToPage(2);
  pages?.jumpToPage(3);
  // The later request ends first. Its data is shown, but the load for page 2 is still open, so
  // `isLoading` stays true.
  loads.get(40)?.resolve(ok(40));
  await poll(() => pages).toMatchObject({ data: 40, isLoading: true });
  // The late answer for page 2 must not replace the data of page 3; it just ends the loading
  // state.
  loads.get(20)?.resolve(ok(20));
  await poll(() => pages).toMatchObject({ data: 40, currentPage: 3, isLoading: false });
});

it('invites a delegate, who may send mail only, and only after accepting', async () => {
  const { backend } = await renderSettings('proxy-access', {
    accounts: [sampleEmail, colleagueEmail],
  });
  // An `ADMIN` grant can't be edited by the owner, so its button is disabled.
  await expect.element(button('Edit', row('Katrin Vogel'))).toBeDisabled();
  await button('Add delegates').click();
  // Submitting the untouched form has to show both problems at once.
  await button('Invite').click();
  await shown(text('Choose at least one colleague.'));
  await shown(text('Choose a permission.'));

  const picker = page.getByRole('combobox', { name: 'Delegate' });
  await picker.click();
  await userEvent.keyboard('Jonas');
  await expect.element(picker).toHaveValue('Jonas');
  await shown(page.getByRole('option', { name: /Jonas Adeyemi/ }));
  await userEvent.keyboard('{Enter}');
  await checkbox('Send for me').click();
  await pickRadio('Send on my behalf');
  await checkbox('Calendar invitations').click();
  expect(await findAccessibilityFaults(dialog().element())).toEqual([]);
  // The first attempt fails, and the second click works without filling in the form again, which
  // shows that the dialog kept its entries.
  await failNext(backend, 'AccountAddSharedMembers');
  await button('Invite').click();
  await shown(text(/error code/));
  await button('Invite').click();
  // The expected text joins two cells without a space: the permissions and the status.
  await expect.element(row(colleagueEmail)).toMatchTextContent('Send on behalf (Mail)Invited');
  // The invitation alone gives no right to send.
  expect(await readColleaguesSenders(backend)).toEqual({ mail: [], calendar: [] });

  const acceptance = { ownerEmail: sampleEmail, memberEmail: colleagueEmail };
  await backend.requestAs(colleagueEmail, 'AccountAcceptSelfServiceDelegate', acceptance);
  // The calendar list stays empty after accepting, since that scope was unticked in the dialog.
  expect(await readColleaguesSenders(backend)).toEqual({ mail: [sampleEmail], calendar: [] });
  unwrap(await sendForOwner());

  await button('Edit', row(colleagueEmail)).click();
  // Turning off sending and allowing login must replace the old send right, not add to it.
  await checkbox('Send for me').click();
  await checkbox('Open my mailbox').click();
  await button('Save').click();
  await gone(dialog());
  expect((await readGrant(backend))?.relationships).toEqual(['LOGIN']);
  // The same helper that succeeded above is now refused, so the change has reached the backend's
  // check.
  expect((await sendForOwner()).value).toMatchObject({
    message: `You may not send mail as ${sampleEmail}.`,
  });

  await button('Remove', row(colleagueEmail)).click();
  await button('Remove', dialog()).click();
  await gone(row(colleagueEmail));
  expect(formatMemberPermissions(bothRights, i18next.t)).toBe(
    'Send as (Mail and calendar), Open my mailbox',
  );
});

it('keeps an address that is left before it is found, and invites nobody without it', async () => {
  const { backend } = await renderSettings('proxy-access', {
    accounts: [sampleEmail, colleagueEmail],
  });
  const request = 'RecipientSearchPeople';
  await button('Add delegates').click();
  const picker = page.getByRole('combobox', { name: 'Delegate' });
  await picker.fill('nobody@harbour.example');
  // Clicking elsewhere leaves the picker, which starts the lookup of the typed address.
  await checkbox('Open my mailbox').click();
  await shown(text('No colleague matches'));
  // Submitting looks the address up again. It still has no match, so the dialog stays open and the
  // error remains.
  await button('Invite').click();
  await shown(text('No colleague matches'));
  await picker.click();
  // Removing the entry also removes its error.
  await userEvent.keyboard('{Backspace}');
  await gone(text('No colleague matches'));

  // Holding the search makes sure that Invite is clicked while the address is still unresolved.
  await backend.control.hold({ request });
  await picker.fill(colleagueEmail);
  await button('Invite').click();
  await shown(text(colleagueEmail));
  // Once the search answers, the waiting submit goes on by itself and closes the dialog without a
  // second click.
  await backend.control.release({ request });
  await gone(dialog());
  await shown(row(colleagueEmail));
  expect((await readGrant(backend))?.relationships).toEqual(['LOGIN']);
});

it('stays on the page that the user has turned to when a removal ends', async () => {
  const { backend } = await renderSettings('proxy-access', {
    accounts: [sampleEmail, colleagueEmail],
    // Adds enough delegates for a second page, which the test then turns to.
    async prepare(backend) {
      const { peopleSDK } = (await connectPageSdk(colleagueEmail)).sdk;
      const departments = ['quayside', 'yard', 'finance', 'engineering', 'sales', 'people'];
      const colleagues = await Promise.all(
        departments.map((departmentId) =>
          peopleSDK.getAllAccountList({ departmentId, useOpenApi: true }),
        ),
      );
      const emails = colleagues.flatMap((listed) => unwrap(listed).map(({ email }) => email));
      const { members = [] } = await backend.requestAs(sampleEmail, 'AccountListSharedMembers', {
        userIdOrEmail: sampleEmail,
      });
      // The owner and existing delegates are left out, so that the new grants are all for other
      // people.
      await backend.requestAs(sampleEmail, 'AccountAddSharedMembers', {
        userIdOrEmail: sampleEmail,
        members: emails
          .filter((email) => email !== sampleEmail && !members.some(({ value }) => value === email))
          .slice(0, 24)
          .map((value) => ({ value, type: 'USER', relationships: ['SEND_AS'] as const })),
      });
    },
  });
  const request = 'AccountDeleteSharedMembers';
  // The removal is held open so that the page can be changed before it ends.
  await backend.control.hold({ request });
  await button('Remove').nth(1).click();
  await button('Remove', dialog()).click();
  await page.getByRole('listitem', { name: '2' }).click();
  const current = page.getByRole('listitem', { name: '2' });
  // Checked before the release too; otherwise the last check couldn't tell staying on page 2 from
  // never having reached it.
  await expect.element(current).toHaveClass(/active/);
  await backend.control.release({ request });
  // Waits until the removal has been reported, as a jump back to another page could come no sooner
  // than its end.
  await shown(text('Delegate removed'));
  await expect.element(current).toHaveClass(/active/);
});

it('without confirmation, gives a colleague from the directory the rights at once', async () => {
  const { backend } = await renderSettings('proxy-access', {
    features: { proxyAccessSettings: { requireConfirmation: false } },
  });
  await button('Add delegates').click();
  await page.getByPlaceholder('Search for colleagues').fill('Jonas');
  await page.getByRole('option', { name: /Jonas Adeyemi/ }).click();
  await button('Next').click();
  // Replaces the preselected sending on behalf, so the result can't come from the default.
  await pickRadio('Send as me');
  await button('OK').click();
  await shown(row(colleagueEmail));
  // The grant is approved although the colleague has accepted nothing, and it holds just the
  // chosen right.
  expect(await readGrant(backend)).toMatchObject({
    status: 'APPROVED',
    relationships: ['SEND_AS'],
  });
});
