/*
 * Renders the sign-in pages as complete HTML strings. Each page function composes its content with
 * the html tag, which escapes inserted texts, and hands it to page for the common frame. On the
 * login page every choice is a submit button named "account", so the posted value alone tells
 * which mailbox was picked and by whom it is opened.
 */
import type { Account } from '../state/AccountStore.ts';
import { getSignInTexts } from './getSignInTexts.ts';
import { type Html, html } from './html.ts';
import type { SignInRequest } from './readSignInRequest.ts';
import { signInStyle } from './signInStyle.ts';

export interface SignInChoices {
  accounts: Account[];
  /** Who may open the requested mailbox in its owner's place. */
  delegates: Account[];
}

/** The page on which a user confirms the mailbox that the client named, or chooses another. */
export function loginPage(
  { email, language }: SignInRequest,
  { accounts, delegates }: SignInChoices,
): string {
  const texts = getSignInTexts(language);
  const requested = email?.trim().toLowerCase();
  // Without an email in the request nothing matches; `known` is then undefined and `others` holds
  // every account.
  const known = accounts.find((account) => account.email.toLowerCase() === requested);
  const others = accounts.filter((account) => account !== known);
  if (known) {
    return page(
      language,
      texts.signIn,
      html`<p>${texts.toMailbox}</p>
        <form method="post">
          ${accountButton(known, true)}
          ${delegates.map((delegate) => delegateButton(known, delegate))}
          <details>
            <summary>${texts.other}</summary>
            ${others.map((account) => accountButton(account))}
          </details>
        </form>`,
    );
  }
  // The text is split at its placeholder so that the address can stand in bold between the halves
  // and still be escaped. A text without the placeholder ends up whole in `before`.
  const [before = '', after = ''] = texts.unknown.split('{{email}}');
  const reason = email ? html`${before}<b>${email}</b>${after}` : html``;
  return page(
    language,
    texts.choose,
    html`<p>${reason} ${texts.known}</p>
      <form method="post">${others.map((account) => accountButton(account))}</form>`,
  );
}

/** The page that ends a sign-in; the client takes the code from its URL. */
export function signedInPage(query: string, language: string): string {
  const texts = getSignInTexts(language);
  return page(
    language,
    texts.signedIn,
    html`<p>${texts.close}</p>
      <a class="account" href="${`corvanedesktop://signedIn${query}`}">${texts.open}</a>`,
  );
}

/** The page that tells why a client may not sign anybody in. */
export function refusalPage(reason: string): string {
  return page('en', 'This sign-in cannot go on', html`<p>${reason}</p>`);
}

const accountButton = ({ email, displayName }: Account, isChosen = false) =>
  choiceButton(email, displayName, email, isChosen);

/**
 * The value is the owner's address, a space, then the delegate's; whoever reads the form depends
 * on that order.
 */
const delegateButton = (owner: Account, { email, displayName }: Account) =>
  choiceButton(`${owner.email} ${email}`, displayName, `${email} → ${owner.email}`);

function choiceButton(value: string, name: string, description: string, isChosen = false): Html {
  // Each word shrinks to its first letter and two are kept: 'Ann Mary Lee' becomes 'AML', then
  // 'AM'. Names in scripts outside \w are not shortened, so their first two characters show.
  const initials = name.replace(/(\w)\w*\s*/g, '$1').slice(0, 2);
  return html`<button
    class="account"
    name="account"
    value="${value}"
    ${isChosen ? html`autofocus` : html``}
  >
    <span class="avatar" aria-hidden="true">${initials}</span>
    <span><b>${name}</b><br />${description}</span>
  </button>`;
}

/**
 * Content has to be Html, since a plain string would be escaped and show its tags. The style is
 * Html for the same reason.
 */
function page(language: string, title: string, content: Html): string {
  return html`<!doctype html>
    <html lang="${language}">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width" />
        <title>${title}</title>
        <style>
          ${signInStyle}
        </style>
      </head>
      <body>
        <main>
          <h1>${title}</h1>
          ${content}
        </main>
      </body>
    </html>`.markup;
}
