import { ok } from 'corvane-err-utils';
import { colleagueEmail, startTestSdk, unwrap } from 'corvane-testing/node';
import { getReactiveValueUntil } from 'corvane-utils';
import { strToU8, zipSync } from 'fflate';
import { expect, it } from 'vitest';

it('returns a policy tip for sensitive mail that leaves the organisation', async () => {
  await using test = await startTestSdk();
  const check = async (...emails: string[]) => {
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
  const rows = ['Email', colleagueEmail].map(
    (text, index) =>
      `<row r="${index + 1}"><c r="A${index + 1}" t="inlineStr"><is><t>${text}</t></is></c></row>`,
  );
  const relations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
  const workbook = zipSync({
    'xl/workbook.xml': strToU8(
      `<workbook xmlns:r="${relations}"><sheets><sheet name="A" sheetId="1" r:id="r1"/></sheets></workbook>`,
    ),
    'xl/_rels/workbook.xml.rels': strToU8(
      `<Relationships><Relationship Id="r1" Type="${relations}/worksheet" Target="a.xml"/></Relationships>`,
    ),
    'xl/a.xml': strToU8(`<worksheet><sheetData>${rows.join('')}</sheetData></worksheet>`),
  });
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
  expect((await upload(workbook.slice(0, 50))).errors).toHaveLength(1);
});
