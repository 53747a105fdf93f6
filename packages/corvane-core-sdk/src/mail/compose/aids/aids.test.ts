/*
 * Exercises the compose aids through `mailSDK` on a test SDK: the policy check, the correspondent
 * search and the mail merge upload. Each test starts its own instance, and `await using` disposes
 * of it when the test ends. Some tests also inspect the request sent or alter the service's
 * answer.
 */
import { utils, write } from '@e965/xlsx';
import { ok } from 'corvane-err-utils';
import { colleagueEmail, startTestSdk, unwrap } from 'corvane-testing/node';
import { getReactiveValueUntil } from 'corvane-utils';
import { expect, it } from 'vitest';

it('returns a policy tip for sensitive mail that leaves the organisation', async () => {
  await using test = await startTestSdk();
  const check = async (...emails: string[]) => {
    // The same people go into both To and Bcc, so the request shows whether duplicates are merged.
    const toRecipients = emails.map((email) => ({ email, name: '' }));
    const body = { contentType: 'text', content: 'The payroll' } as const;
    const mailData = {
      toRecipients,
      ccRecipients: [],
      bccRecipients: toRecipients,
      subject: '',
      body,
      attachments: [],
    };
    return unwrap(await test.sdk.mailSDK.quickCheckMail({ senderEmail: test.email, mailData }));
  };
  expect(await check(colleagueEmail)).toEqual({});
  expect(await check(colleagueEmail, 'a@other.example')).toEqual({
    policyTip: { content: expect.stringContaining('outside') },
  });
  // This is the request of the first check: one address, though the mail listed it twice. A text
  // body travels as `bodyPlain`, so `bodyHtml` must be absent.
  const [request] = test.sent('MailDlpQuickCheck');
  expect(request?.recipients).toEqual([colleagueEmail]);
  expect(request).not.toHaveProperty('bodyHtml');
});

it('suggests correspondents, merging an entry that stands for several addresses', async () => {
  await using test = await startTestSdk();
  const rcpList = ['a', 'b'].map((email) => ({
    email,
    displayEmail: email,
    name: `Name ${email}`,
  }));
  // Keeps the service's own answer and appends an entry with no fields, which must add nothing,
  // and one that stands for two addresses.
  test.interceptNext('NavigateSearchSuggestion', async (send) =>
    ok({ dataList: [...(unwrap(await send()).dataList ?? []), {}, { multiple: true, rcpList }] }),
  );
  const model = test.sdk.mailSDK.queryMailContactListByKeywordRM({ keyword: colleagueEmail });
  const { contactList } = unwrap(await getReactiveValueUntil(model, ({ isLoading }) => !isLoading));
  expect(contactList).toMatchObject([
    { email: colleagueEmail },
    { email: ['a', 'b'], name: 'Name a' },
  ]);
});

it('uploads an .xlsx sheet for a mail merge, and reports an unreadable one', async () => {
  await using test = await startTestSdk();
  const sheet = utils.aoa_to_sheet([['Email'], [colleagueEmail]]);
  const workbook: Uint8Array = write(utils.book_new(sheet), { bookType: 'xlsx', type: 'buffer' });
  const upload = async (content: Uint8Array) =>
    unwrap(
      await test.sdk.mailSDK.mailMergeUploadFile(
        new File([new Uint8Array(content)], 'a.xlsx'),
        'Email',
      ),
    );

  expect(await upload(workbook)).toMatchObject({
    errors: [],
    columns: [{ data: [colleagueEmail] }],
  });
  // An .xlsx file is a ZIP archive with its directory at the end, so the first 50 bytes can't be
  // opened. The upload itself still succeeds; the problem is reported in `errors`.
  expect((await upload(workbook.slice(0, 50))).errors).toHaveLength(1);
});

it.each([
  ['semicolons and Windows-1252', 'latin1', ';'],
  ['commas and UTF-8', 'utf8', ','],
] as const)('uploads a .csv sheet with %s for a mail merge', async (_, encoding, delimiter) => {
  await using test = await startTestSdk();
  const rows = [
    ['Name', 'E-Mail'],
    ['Jörg Müller', colleagueEmail],
  ];
  const text = rows.map((row) => row.join(delimiter)).join('\r\n');
  // In latin1 the ö and ü take one byte each, which isn't valid UTF-8; in utf8 they take two. The
  // expected name comes out right only if the encoding is recognised.
  const file = new File([Buffer.from(text, encoding)], 'a.csv');
  const sheet = unwrap(await test.sdk.mailSDK.mailMergeUploadFile(file, 'E-Mail'));
  expect(sheet).toMatchObject({
    errors: [],
    columns: [{ data: ['Jörg Müller'] }, { data: [colleagueEmail] }],
  });
});
