/*
 * Serves placeholder pages that list their query parameters, and issues the tickets that those
 * pages check. A ticket is not stored: the page recomputes it from the account it names and
 * compares the two.
 */
import { createHmac } from 'node:crypto';
import type { Route } from '../http/Router.ts';
import { text } from '../http/ServiceResponse.ts';
import { html } from '../signIn/html.ts';
import type { Account } from '../state/AccountStore.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/** A ticket with which one of the service's own pages recognises the user. */
export function issueTicket({ email, secret }: Account): string {
  // The HMAC is keyed with the account's secret over a fixed text, so an account's ticket stays
  // the same until its email or secret changes.
  return `${email}:${createHmac('sha256', secret).update('ticket').digest('hex')}`;
}

/**
 * Each entry becomes a GET route; the title is passed through `say` before it is shown.
 */
const titles = {
  '/corvane/internalLinks/printMail': 'Print',
  '/corvane/internalLinks/redirectToApp': 'Application',
  '/corvane/internalLinks/showApplyUnbanning': 'Request to lift the ban',
  '/cancelAccount': 'Close account',
  '/help': 'Help',
  '/releaseNotes': 'Release notes',
  '/tides': 'Tide tables',
  '/quarantine': 'Quarantine',
  '/newFeatures': "What's new",
};

/** Stands in for the service's web pages: each shows what it was opened with. */
export const servicePages: ServiceInterface = ({ accounts, sampleLanguage }) =>
  Object.entries(titles).map(
    ([path, title]): Route => ({
      method: 'GET',
      path,
      handle({ url: { searchParams } }) {
        const ticket = searchParams.get('ssoTicket');
        // The part before the first colon names the account.
        const account = accounts.find(ticket?.split(':')[0] ?? '');
        // A page opened without a ticket is still shown; only a ticket that does not match is
        // refused.
        if (ticket && (!account || ticket !== issueTicket(account))) {
          return text('This ticket is not valid.', 403);
        }
        const say = sampleLanguage.sayOnPage;
        const rows = [...searchParams].map(([name, value]) => html`<li>${name}: ${value}</li>`);
        const page = html`<!doctype html><title>${say(title)}</title>
          <body style="font-family: sans-serif"><h1>${say(title)}</h1>
          <p>${say('The development service has no content for this page.')}</p><ul>${rows}</ul>`;
        return text(page.markup, 200, 'text/html');
      },
    }),
  );
