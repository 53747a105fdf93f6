/*
 * Leads a client from the account choice to tokens. The login page lists the accounts; posting a
 * choice runs `confirm`, which creates a code and redirects with it. The client then exchanges
 * that code, and later its refresh token, through `giveTokens`. Both steps share `context.tokens`,
 * so a code must be created there before it can be redeemed. The sign-in parameters stay in the
 * query of the login URL for both GET and POST.
 */
import type { ServiceRequest } from '../http/ServiceRequest.ts';
import { json, redirect, type ServiceResponse, text } from '../http/ServiceResponse.ts';
import { type ServiceContext, signedInAccount } from '../ServiceContext.ts';
import { translateSample } from '../sample/translateSample.ts';
import { readSignInDelegates } from '../settings/delegates.ts';
import { recordLogin } from '../settings/security.ts';
import { readSignInRequest, type SignInRequest } from '../signIn/readSignInRequest.ts';
import { loginPage, refusalPage, type SignInChoices, signedInPage } from '../signIn/signInPages.ts';
import type { IssuedTokens } from '../state/TokenStore.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/**
 * Both a route and the redirect target for requests without a `redirectUri`, so the two must stay
 * the same.
 */
const signedInPath = '/oauth2/v2.0/signedIn.html';

/** Signs people in: OAuth 2.0 with an authorisation code and PKCE. */
export const signIn: ServiceInterface = (context) => [
  {
    method: 'GET',
    path: '/oauth2/v2.0/login.json',
    handle: (request) =>
      withSignInRequest(request, (requested) =>
        html(loginPage(requested, listChoices(context, requested))),
      ),
  },
  {
    method: 'POST',
    path: '/oauth2/v2.0/login.json',
    handle: async (request) => {
      // The form is read first because `withSignInRequest` takes a callback that answers
      // synchronously. A missing choice becomes the text `null` and goes through the usual account
      // lookup.
      const chosen = (await request.form()).get('account');
      return withSignInRequest(request, (requested) => confirm(context, requested, String(chosen)));
    },
  },
  {
    method: 'GET',
    path: signedInPath,
    handle: ({ url }) => html(signedInPage(url.search, url.searchParams.get('lang') ?? 'en')),
  },
  {
    method: 'POST',
    path: '/oauth2/v2.0/token.json',
    handle: (request) => giveTokens(context, request),
  },
  {
    method: 'GET',
    path: '/oauth2/ajax/GetAccountInfoForClient.json',
    handle: (request) => describeAccount(context, request),
  },
];

function html(page: string, status = 200): ServiceResponse {
  return text(page, status, 'text/html');
}

function withSignInRequest(
  request: ServiceRequest,
  response: (requested: SignInRequest) => ServiceResponse,
): ServiceResponse {
  // A string is the reason for a refusal, and an object is a usable request. The callback
  // therefore runs only with parameters that were accepted.
  const requested = readSignInRequest(request.url.searchParams);
  return typeof requested === 'string' ? html(refusalPage(requested), 400) : response(requested);
}

/** All mailboxes, and the colleagues who may open the requested one in its owner's place. */
function listChoices(
  { accounts, mailboxOf }: ServiceContext,
  { email = '' }: SignInRequest,
): SignInChoices {
  const mailbox = mailboxOf(email.trim());
  // An unknown or missing email just means no delegates; the accounts are listed all the same.
  const delegates = mailbox ? readSignInDelegates(mailbox) : [];
  // A delegate without an account is left out, because `flatMap` drops the empty array.
  return {
    accounts: accounts.list(),
    delegates: delegates.flatMap((delegate) => accounts.find(delegate) ?? []),
  };
}

function confirm(
  context: ServiceContext,
  requested: SignInRequest,
  choice: string,
): ServiceResponse {
  // The choice is an email, optionally followed by a space and a delegate. `owner helper` gives
  // both, while `owner` alone leaves the delegate null.
  const [email = '', delegate = null] = choice.split(' ');
  const account = context.accounts.find(email);
  const mailbox = account && context.mailboxOf(account.email);
  // Without a delegate the owner signs in. A delegate has to be on the list of exactly this
  // mailbox.
  const isAllowed = !delegate || (mailbox && readSignInDelegates(mailbox).includes(delegate));
  if (!account || !isAllowed) {
    return html(loginPage({ ...requested, email }, listChoices(context, requested)), 400);
  }
  recordLogin(mailbox, requested.clientId);
  translateSample(context, requested.language);
  // The code is tied to the account's own email and to the delegate, along with the request's
  // parameters.
  const code = context.tokens.createCode({ ...requested, email: account.email, delegate });
  // An absolute `redirectUri` ignores the base; the service's own path is resolved against the
  // origin.
  const target = new URL(requested.redirectUri ?? signedInPath, context.origin);
  target.searchParams.set('code', code);
  target.searchParams.set('state', requested.state);
  // Only the service's own page reads `lang`; a client's redirect URL gets just the code and the
  // state.
  if (!requested.redirectUri) target.searchParams.set('lang', requested.language);
  const cookie = `login=${account.email}; Path=/; Max-Age=86400; HttpOnly`;
  // These headers replace those of `redirect` as a whole, so the location has to be repeated
  // beside the cookie.
  return { ...redirect(target.href), headers: { location: target.href, 'set-cookie': cookie } };
}

async function giveTokens({ tokens }: ServiceContext, request: ServiceRequest) {
  const requested = await request.parameters();
  const { grant_type, client_id, code, code_verifier, refresh_token } = requested;
  // Checked before the grant type, because both grants need the client.
  if (typeof client_id !== 'string') return refuseTokens('invalid_request', 'client_id is missing');

  if (grant_type === 'authorization_code') {
    if (typeof code !== 'string' || typeof code_verifier !== 'string') {
      return refuseTokens('invalid_request', 'code or code_verifier is missing');
    }
    // A code that can't be redeemed comes back as undefined, which `issueTokens` turns into
    // `invalid_grant`.
    return issueTokens(tokens.redeemCode(code, client_id, code_verifier));
  }
  if (grant_type === 'refresh_token') {
    // An empty token is reported as missing and doesn't reach the token store.
    if (typeof refresh_token !== 'string' || refresh_token === '') {
      return refuseTokens('invalid_request', 'refresh_token is missing');
    }
    return issueTokens(tokens.refresh(refresh_token, client_id));
  }
  return refuseTokens('unsupported_grant_type', `grant_type is ${String(grant_type)}`);
}

function issueTokens(issued: IssuedTokens | undefined): ServiceResponse {
  if (!issued) return refuseTokens('invalid_grant', 'The credential is unknown, used or revoked');
  return json({
    token_type: 'Bearer',
    access_token: issued.accessToken,
    refresh_token: issued.refreshToken,
    expires_in: issued.expiresInSeconds,
  });
}

/**
 * The field names and the status 400 are those that OAuth 2.0 sets for token errors.
 */
function refuseTokens(error: string, description: string): ServiceResponse {
  return json({ error, error_description: description }, 400);
}

function describeAccount(context: ServiceContext, request: ServiceRequest) {
  const account = signedInAccount(context, request);
  // The outcome is told by `status` in the body: 1 asks for a new sign-in, 0 comes with the
  // account.
  if (!account) return json({ status: 1, msg: 'Please sign in again.' });
  const deviceId = request.url.searchParams.get('deviceId');
  return json({ status: 0, deviceId, uid: `${account.uid}`, email: account.email });
}
