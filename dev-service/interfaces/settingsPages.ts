/*
 * Answers browser requests for HTML pages, an image and a calendar feed, each built from one
 * mailbox's state. `route` finds the mailbox named by `owner` and hands it to a page function, or
 * answers with the invalid-link page. The page function then checks a further query value, such as
 * a key, token or flow id, before it shows or stores anything. The outcome of a visit stays in the
 * mailbox's records: `challenges` for the image code and the multi-factor run, `integratedApp` for
 * the app decision. The phone page stands apart, as it reads the waiting codes of all accounts.
 */
import { randomUUID } from 'node:crypto';
import type { CalendarStore } from '../calendar/CalendarStore.ts';
import type { Route } from '../http/Router.ts';
import type { ServiceRequest } from '../http/ServiceRequest.ts';
import { type ServiceResponse, text } from '../http/ServiceResponse.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { findUploadedAvatar } from '../settings/avatar.ts';
import { giveConsent } from '../settings/forwardConsent.ts';
import { integratedApp } from '../settings/integratedApps.ts';
import { internetCalendarId } from '../settings/mailSettings.ts';
import { publishCalendar } from '../settings/publishCalendar.ts';
import {
  challenges,
  hashNewPassword,
  randomCode,
  requirePassword,
  samplePassword,
  security,
} from '../settings/security.ts';
import { Html, html } from '../signIn/html.ts';
import { signInStyle } from '../signIn/signInStyle.ts';
import type { Say } from '../texts/say.ts';
import { fileHeaders } from './files.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/**
 * Runs after `route` has found the mailbox, so a page function never deals with an unknown owner.
 * It may declare fewer parameters than it is given.
 */
type OwnerPage = (
  mailbox: Mailbox,
  query: URLSearchParams,
  request: ServiceRequest,
  say: Say,
) => ServiceResponse | Promise<ServiceResponse>;

/**
 * Placed after `signInStyle` in the page, so that these rules win where both style sheets have a
 * selector of equal weight.
 */
const formStyle = new Html(`
  label { display: block; margin-bottom: 12px; }
  input { box-sizing: border-box; width: 100%; padding: 8px 12px; font: inherit; }
  button { padding: 8px 20px; border: 0; border-radius: 8px; font: inherit; color: #fff; background: #3954e4; }
  [role=alert] { color: light-dark(#b3261e, #ffb4ab); }
`);

/**
 * The title becomes both the document title and the heading, so a caller passes it once, already
 * translated where a translation is wanted.
 */
function page(title: string, content: Html, status = 200): ServiceResponse {
  const markup = html`<!doctype html><meta charset="utf-8"><title>${title}</title>
    <style>${signInStyle}${formStyle}</style><main><h1>${title}</h1>${content}</main>`;
  return text(markup.markup, status, 'text/html');
}

/**
 * Unknown owner, wrong key and expired flow get the same page and status, so the answer doesn't
 * tell which check failed.
 */
const invalidLink = () =>
  page('Invalid link', html`<p>This link is wrong or has expired.</p>`, 404);

/** The service's own pages that settings lead to. A secret in the URL authorises each of them. */
export const settingsPages: ServiceInterface = ({
  mailboxOf,
  accounts,
  calendars,
  sampleLanguage,
}) => {
  const route = (method: string, path: string, render: OwnerPage): Route => ({
    method,
    path,
    handle(request) {
      const query = request.url.searchParams;
      // A missing `owner` is looked up as the empty text, so that the lookup gets a string in
      // every case.
      const mailbox = mailboxOf(query.get('owner') ?? '');
      return mailbox ? render(mailbox, query, request, sampleLanguage.sayOnPage) : invalidLink();
    },
  });
  // Reads across all accounts, which is why it is registered without `route` and needs no owner.
  // An account without a mailbox or a waiting code yields an empty array, which `flatMap` drops.
  const renderPhone = () => {
    const messages = accounts.list().flatMap(({ email }) => {
      const mailbox = mailboxOf(email);
      const texted = mailbox && challenges.read(mailbox).texted;
      return texted ? html`<p>To ${texted.mobile}: your code is <b>${texted.code}</b></p>` : [];
    });
    return page(
      'Text messages',
      html`${messages.length > 0 ? messages : html`<p>No code is waiting.</p>`}`,
    );
  };
  // The two pages with a form are registered for both methods under one handler, which tells them
  // apart by `request.method`. The calendar needs a wrapper because it takes the store as well.
  return [
    route('GET', '/avatar', serveAvatar),
    route('GET', '/confirmForwarding', confirmForwarding),
    route('GET', '/calendar.ics', (mailbox, query) => serveCalendar(calendars, mailbox, query)),
    route('GET', '/security/verificationImage', renderVerificationImage),
    ...['GET', 'POST'].flatMap((method) => [
      route(method, '/security/verify', verifyIdentity),
      route(method, '/authorizeApp', authorizeApp),
    ]),
    { method: 'GET', path: '/phone', handle: renderPhone },
  ];
};

const serveAvatar: OwnerPage = (mailbox, query) => {
  const avatar = findUploadedAvatar(mailbox);
  // Without an uploaded avatar the left side is undefined, while a missing `l` gives null. The
  // strict comparison keeps these apart, so the lines below can rely on an avatar.
  if (avatar?.location !== query.get('l')) return invalidLink();
  return { headers: fileHeaders(avatar.name, avatar.content.length, true), body: avatar.content };
};

const confirmForwarding: OwnerPage = (mailbox, query) =>
  giveConsent(mailbox, query.get('token') ?? '')
    ? page(
        'Forwarding confirmed',
        html`<p>You will now receive mail that ${mailbox.account.email} forwards.</p>`,
      )
    : invalidLink();

async function serveCalendar(calendars: CalendarStore, mailbox: Mailbox, query: URLSearchParams) {
  const id = internetCalendarId.read(mailbox);
  // The first test is needed for an id that isn't set: an empty stored id would otherwise match an
  // empty `id` parameter.
  if (!id || id !== query.get('id')) return invalidLink();
  return text(await publishCalendar(calendars, mailbox.account.email), 200, 'text/calendar');
}

const renderVerificationImage: OwnerPage = (mailbox, query) => {
  const key = challenges.read(mailbox).image?.key;
  // Without a pending image the key is undefined, which never equals the null of a missing
  // parameter.
  if (key !== query.get('key')) return invalidLink();
  const code = randomCode('ACDEFHKMNPRTUVWXY3479', 4);
  challenges.patch(mailbox, { image: { key, code } });
  // `rotate` lists one angle for each of the four characters; a longer code would repeat the last
  // angle and need a wider picture.
  const picture = html`<svg xmlns="http://www.w3.org/2000/svg" width="70" height="32">
    <rect width="70" height="32" fill="#eef1f8"/><path d="M0 24Q25 2 70 20" stroke="#8b9ae0" fill="none"/>
    <text x="6" y="23" rotate="-12 9 -5 14" font-family="monospace" font-size="20" letter-spacing="2" fill="#26357f">${code}</text></svg>`;
  return text(picture.markup, 200, 'image/svg+xml');
};

/** The multi-factor page, shown in a frame. It reports to the origin that its redirect URL names. */
const verifyIdentity: OwnerPage = async (mailbox, query, request, say) => {
  const run = challenges.read(mailbox).multiFactor;
  // `URL.parse` returns null for text that isn't an absolute URL, where the constructor would
  // throw. The check below turns that into the invalid-link page.
  const redirectUrl = URL.parse(query.get('redirectURL') ?? '');
  const target = redirectUrl?.searchParams.get('origin');
  if (run?.authKey !== query.get('run') || !redirectUrl || !target) return invalidLink();
  const isChange = run.action === 'updatePassword';

  let problem = '';
  if (request.method === 'POST') {
    const form = await request.form();
    try {
      // The current password is checked before the new one is hashed. A refusal from either leaves
      // the run as it was and shows the form again.
      requirePassword(mailbox, String(form.get('password')));
      const newPasswordHash = isChange
        ? hashNewPassword(mailbox, String(form.get('newPassword')))
        : undefined;
      const token = randomUUID();
      // Spreading `run` keeps its key and action next to the results. The same token goes into the
      // redirect URL, so the receiver holds the value that the run records.
      challenges.patch(mailbox, { multiFactor: { ...run, token, newPasswordHash } });
      redirectUrl.searchParams.set('temporaryAccessToken', token);
      // The values travel in data attributes, so the script needs no values written into its own
      // text. `document.currentScript` is set only while the script first runs, hence the
      // immediate read.
      return page(
        'Verified',
        html`<script data-url="${redirectUrl.href}" data-origin="${target}">
          const { url, origin } = document.currentScript.dataset;
          parent.postMessage({ redirectURL: url }, origin);
        </script>`,
      );
    } catch (error) {
      // Only a refusal is something the user can correct; other errors go on to the caller.
      if (!(error instanceof ServiceRefusal)) throw error;
      problem = error.tell(say);
    }
  }
  // The sample password is shown only while the mailbox has no password hash of its own.
  const hint = security.read(mailbox).passwordHash
    ? ''
    : ` ${say('The sample password is “{0}”.', samplePassword)}`;
  // Reached by a GET and by a refused POST. The form has no `action`, so it posts to the current
  // URL and keeps the `run` and `redirectURL` that the next check needs.
  return page(
    say(isChange ? 'Choose a new password' : 'Confirm that it’s you'),
    html`<p>${say('Enter the password of {0}.', mailbox.account.email)}${hint}</p>
      <form method="post">
        <label>${say('Password')} <input name="password" type="password" required></label>
        ${isChange ? html`<label>${say('New password')} <input name="newPassword" type="password" required></label>` : ''}
        ${problem && html`<p role="alert">${problem}</p>`}
        <button>${say('Continue')}</button>
      </form>
      <script>
        // Browsers ignore "autofocus" in a frame of another origin.
        const enter = () => document.querySelector(':focus') ?? document.querySelector('input').focus();
        addEventListener('focus', enter);
        if (document.hasFocus()) enter();
      </script>`,
  );
};

const authorizeApp: OwnerPage = async (mailbox, query, request, say) => {
  const { flows, isConnected } = integratedApp.read(mailbox);
  // Only a flow still in progress can be found, so a decision can't be given twice.
  const flow = flows.find(({ id, stage }) => id === query.get('flow') && stage === 'PROCESSING');
  if (!flow || flow.expiresAt < Date.now()) return invalidLink();
  if (request.method === 'GET') {
    return page(
      say('Connect Microsoft Teams'),
      html`<p>${say('Allow it to use the calendar of {0}?', mailbox.account.email)}</p>
        <form method="post"><button name="decision" value="allow">${say('Allow')}</button> <button name="decision" value="deny">${say('Deny')}</button></form>`,
    );
  }
  // Anything but `allow`, even a missing decision, counts as a denial.
  const isAllowed = (await request.form()).get('decision') === 'allow';
  // `flow` is an element of `flows`, so changing it here is what puts the new stage into the write
  // below.
  flow.stage = isAllowed ? 'COMMITTED' : 'FAILED';
  // A denial doesn't end an existing connection: with `isConnected` true and `isAllowed` false,
  // the result stays true.
  integratedApp.write(mailbox, { flows, isConnected: isConnected || isAllowed });
  return page(
    say(isAllowed ? 'Connected' : 'Not connected'),
    html`<p>${say('You can close this page.')}</p>`,
  );
};
