/*
 * Checks sign-in from the login page to the tokens, and what follows from it: the language of the
 * sample data and access to another person's mailbox. signInAsPerson gets a code bound to a
 * verifier, redeem trades the two for tokens, and a renewed access token then opens the account's
 * data. The tests of codes and of delegation share one service, while the one about language
 * starts its own, because it needs a service where nobody has signed in yet. The last cases call
 * the translation of sample texts directly, without a service.
 */
import { createHash, randomBytes } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type DevService, startDevService } from '../index.ts';
import sampleTexts from '../sample/sampleTexts.json' with { type: 'json' };
import { translateTexts } from '../sample/translateTexts.ts';
import { TestClient } from './TestClient.ts';

let service: DevService;
beforeAll(async () => {
  service = await startDevService();
});
afterAll(() => service.stop());

const clientId = 'desktop-test';
const email = 'clara.whitfield@northmere.example';

/** Opens the login page and presses the button of an account, as a browser would. */
async function signInAsPerson(
  verifier: string,
  account = email,
  { lang = 'en', url = service.url } = {},
) {
  // One address serves both steps: a GET shows the page, and a POST with the chosen account
  // answers with the redirect. The page receives just the SHA-256 hash of the verifier; the
  // verifier itself is sent later, by redeem.
  const page = new URL('/oauth2/v2.0/login.json', url);
  page.search = new URLSearchParams({
    response_type: 'code',
    state: 'state-1',
    code_challenge: createHash('sha256').update(verifier).digest('base64url'),
    code_challenge_method: 'S256',
    client_id: clientId,
    email,
    lang,
  }).toString();
  const shown = await (await fetch(page)).text();
  const body = new URLSearchParams({ account });
  // The redirect is not followed, so that the code can be read from its location header.
  const response = await fetch(page, { method: 'POST', body, redirect: 'manual' });
  // Without a location header the page's own address stands in. It has no code parameter, so the
  // returned code is empty.
  const target = new URL(response.headers.get('location') ?? page, url);
  return { shown, status: response.status, target, code: target.searchParams.get('code') ?? '' };
}

/**
 * Talks to the shared service and returns the status beside the body. A refusal does not throw, so
 * a test can check its error; the reply must be JSON in either case.
 */
async function requestTokens(fields: Record<string, string>) {
  const body = new URLSearchParams({ client_id: clientId, ...fields });
  const response = await fetch(`${service.url}/oauth2/v2.0/token.json`, { method: 'POST', body });
  return { status: response.status, body: (await response.json()) as Record<string, string> };
}

function redeem(code: string, code_verifier: string) {
  return requestTokens({ grant_type: 'authorization_code', code, code_verifier });
}

/**
 * The pattern spans the whole script and its dot stops at line breaks, so the object has to stand
 * on a single line.
 */
const readStartupInfo = (script: string) =>
  JSON.parse(/^var STARTUP_INFO=(.*);$/.exec(script)?.[1] ?? '');

test('a user signs in once, and the client stays signed in', async () => {
  // 48 random bytes become 64 base64url characters, within the 43 to 128 that PKCE allows for a
  // verifier.
  const verifier = randomBytes(48).toString('base64url');
  const { shown, target, code } = await signInAsPerson(verifier);
  expect(shown).toContain(`value="${email}"`);
  expect(target.searchParams.get('state')).toBe('state-1');
  expect((await fetch(target)).status).toBe(200);

  const tokens = await redeem(code, verifier);
  expect(tokens).toMatchObject({ status: 200, body: { expires_in: 7200 } });
  // A code can be redeemed once. This second attempt comes before the renewal below, which thereby
  // also shows that the refresh token already issued survives it.
  expect(await redeem(code, verifier)).toMatchObject({ body: { error: 'invalid_grant' } });

  const refresh_token = String(tokens.body.refresh_token);
  const renewed = await requestTokens({ grant_type: 'refresh_token', refresh_token });
  const headers = { authorization: `Bearer ${renewed.body.access_token}` };
  const info = await fetch(`${service.url}/oauth2/ajax/GetAccountInfoForClient.json`, { headers });
  expect(await info.json()).toMatchObject({ status: 0, email });
  const startup = await fetch(`${service.url}/corvane/getStartupInfo`, { headers });
  expect(readStartupInfo(await startup.text())).toMatchObject({ userProfile: { email } });
});

test('a code is worth nothing without its verifier, and a stranger gets none', async () => {
  const stolen = await signInAsPerson('the real verifier');
  // The code itself is genuine, but the hash of this verifier differs from the challenge sent with
  // the login page.
  expect(await redeem(stolen.code, 'a guess')).toMatchObject({ body: { error: 'invalid_grant' } });

  const stranger = await signInAsPerson('any', '<b>who</b>@elsewhere.example');
  expect(stranger).toMatchObject({ status: 400, code: '' });

  const startup = await fetch(`${service.url}/corvane/getStartupInfo`);
  expect(startup.status).toBe(401);
});

test('the first sign-in chooses the language of the sample', async () => {
  const fresh = await startDevService();
  try {
    // This client reads the sample before anyone uses the login page, and its requests must not
    // count as the first sign-in.
    const client = new TestClient(fresh, email);
    const storageOwner = email;
    const drive = { storageOwner, storageType: 'corvane_mt_netdisk' };
    const contacts = { storageOwner, storageType: 'corvane_mt_personalcontact' };
    const calendar = { storageOwner, storageType: 'corvane_mt_calendar' };
    const listed = { offset: 0, length: 100, limit: 100 };
    // Puts the replies into one JSON string, in the fixed order of the list, so that a text can be
    // looked for in all of them at once and two readings can be compared whole.
    const readSample = async () => {
      const requests = [
        client.request('NavigateSortFolders', { parentId: '' }),
        client.request('ContactsQueryContactsFolders', { ...contacts, funcName: 'contactListTag' }),
        client.request('DirectoryGetAllDepartments'),
        client.request('DirectoryGetPeopleByEmails', { emails: ['ulla.nyberg@northmere.example'] }),
        client.request('DirectoryGetRootSharedFolder'),
        client.request('DriveQueryFileList', {
          ...drive,
          ...listed,
          query: { parentId: '/#user/' },
        }),
        client.request('CalendarQueryCalendarEvents', {
          ...calendar,
          ...listed,
          query: { keywords: ['clara'] },
        }),
        client.request('SettingsGetUserMessageRules'),
        client.request('SettingsGetSecurityQuestions'),
        client.request('SettingsV2GetClientPasswordList'),
        client.request('SearchMailTemplates', { type: 'personal', keyword: '', ...listed }),
        client.request('NavigateGetSystemTags'),
      ];
      return JSON.stringify(await Promise.all(requests));
    };
    const english = await readSample();
    // The keys of the French texts are the English wording. With the quotes around it, a text
    // matches a whole JSON string and not a part of a longer one.
    const inEnglish = Object.keys(sampleTexts.fr).filter((text) => english.includes(`"${text}"`));
    // Guards the check after the sign-in, which would pass without proving anything if this list
    // were empty.
    expect(inEnglish.length).toBeGreaterThan(60);

    await signInAsPerson('any', email, { lang: 'zh-HK', url: fresh.url });
    const translated = await readSample();
    expect(inEnglish.filter((text) => translated.includes(`"${text}"`))).toEqual([]);
    // Smart tags still find the English mail.
    const smartTag = { description: '發票、付款與收據', offset: 0 };
    const { mails } = await client.request('NavigateMatchSmartTagRule', smartTag);
    expect(mails).toContainEqual(expect.objectContaining({ subject: 'Invoice 10482' }));

    // Without a header the refusal comes in the language of the first sign-in; an accept-language
    // header overrides that for its own request.
    const refuse = (headers = {}) =>
      client
        .fetch('/v2/me/mail/gone/createReplyAll', { headers })
        .then((response) => response.json());
    expect(await refuse()).toMatchObject({ message: '此電郵已移動或刪除。' });
    const inFrench = { message: 'Ce message a été déplacé ou supprimé.' };
    expect(await refuse({ 'accept-language': 'fr-FR' })).toMatchObject(inFrench);

    await signInAsPerson('any', email, { lang: 'fr-FR', url: fresh.url });
    // A later sign-in in French leaves the data as the first one made it. The strings are compared
    // to the last character, so the replies may hold nothing that varies between two readings.
    expect(await readSample()).toBe(translated);
  } finally {
    await fresh.stop();
  }
});

// Ends by taking the colleague's access away in the shared service, so a test that needs this
// access has to run earlier.
test('a colleague opens a mailbox in its owner’s place, until the owner ends that', async () => {
  const owner = 'mei.tanaka@northmere.example';
  const verifier = 'the verifier of a colleague';
  // The account field names the mailbox first and the person who signs in second, with a space
  // between them.
  const { code } = await signInAsPerson(verifier, `${owner} ${email}`);
  const { body } = await redeem(code, verifier);
  const refresh_token = String(body.refresh_token);
  // Going on with the renewed token shows that acting for the owner outlasts a refresh.
  const renewed = await requestTokens({ grant_type: 'refresh_token', refresh_token });
  const headers = { authorization: `Bearer ${renewed.body.access_token}` };
  const startup = await fetch(`${service.url}/corvane/getStartupInfo`, { headers });
  const profile = { email: owner, delegateLoginEmail: email };
  expect(readStartupInfo(await startup.text())).toMatchObject({ userProfile: profile });

  // This colleague may only write on the owner's behalf.
  const accessToken = String(renewed.body.access_token);
  await new TestClient(service, owner, { accessToken }).request('MailSendMail', {
    mailJsonData: { from: { email: owner }, to: [{ email: owner }], subject: 'In your place' },
  });
  // Read from the owner's side, the mail names the owner in from and the colleague who wrote it in
  // sender.
  expect(await new TestClient(service, owner).readNewest('2')).toMatchObject({
    subject: 'In your place',
    from: { email: owner },
    sender: { email },
  });

  await new TestClient(service, owner).request('AccountDeleteSharedMembers', {
    userIdOrEmail: owner,
    members: [{ value: email, type: 'USER' }],
  });
  // Removing the member closes both ways back: the refresh token already issued and a new sign-in.
  expect((await requestTokens({ grant_type: 'refresh_token', refresh_token })).status).toBe(400);
  expect((await signInAsPerson(verifier, `${owner} ${email}`)).status).toBe(400);
});

// Text that is not the sample's own wording has to stay: the file ending, the name in brackets,
// the markup. French takes a no-break space before the colon. The word constructor has no
// translation, yet plain objects inherit a property of that name, so a lookup that ignores this
// would return a function instead of the text.
test.each([
  ['Handover notes.txt', 'Notes de relève.txt'],
  ['Hauliers (Mei Tanaka)', 'Camionneurs (Mei Tanaka)'],
  ['Head of Operations · Northmere', 'Directrice des opérations · Northmere'],
  ['Meeting ID: 123 456', 'ID de réunion\u00a0: 123 456'],
  [
    '<p class="Full">\n  Agenda<br>constructor</p>',
    '<p class="Full">\n  Ordre du jour<br>constructor</p>',
  ],
  ['constructor', 'constructor'],
])('translates what the sample says in %s', (text, translated) => {
  expect(translateTexts({ texts: [text] }, 'fr-FR')).toEqual({ texts: [translated] });
});
